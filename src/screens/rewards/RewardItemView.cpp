#include "screens/rewards/RewardItemView.h"

#include "ui/LocalizedText.h"

namespace Skelder {

const MetagameItemData* FindItemData(const MetagameItemDataMap& items, const Reward& reward) {
  const MetagameItemData* found = items.TryGetById(reward.Key);
  return found ? found : items.TryGetById(reward.Type);
}

void RewardItemView::Bind(Elements& elements) {
  elements.Find("ItemTitle", _itemTitle);
  elements.Find("ItemAmount", _itemAmount);
  elements.Find("ItemDescription", _itemDescription);
  elements.Find("ItemImage", _itemImage);
  elements.Find("ItemUpgradeBar", _upgradeBar);
}

void RewardItemView::SetupReward(const MetagameItemDataMap& items, const Reward& reward) {
  const MetagameItemData* item = FindItemData(items, reward);
  SetTitle(Localized(GetWorld(), item ? item->Name : "get"));
  _itemImage->Sprite = items.TryGetItemSprite(reward.Key, reward.Type);
  const float scale = item ? item->Scale() : 1;
  _itemImage->GetObject().SetLocalScale({scale, scale, scale});
  SetAmount(reward.Amount, item);
}

void RewardItemView::SetAmount(int32_t amount, const MetagameItemData* item) {
  const bool isChest = item && item->ItemType == MetagameItemType::Chest;
  _itemAmount->GetObject().SetActive(amount > 0 && !isChest);
  const bool isCurrency = item && item->IsCurrency();
  _itemAmount->Value = (isCurrency ? "" : "+") + std::to_string(amount);
  _itemAmount->Color = !isCurrency                                        ? _defaultColor
                       : item->ItemType == MetagameItemType::SoftCurrency ? _softCurrencyColor
                                                                          : _hardCurrencyColor;
}

void RewardItemView::SetDisabled(bool disabled) {
  constexpr Color grey{0.5f, 0.5f, 0.5f, 1}, white{1, 1, 1, 1};
  _itemImage->Color = disabled ? grey : white;
}

void RewardItemView::SetupUpgradeBar(bool enabled, int32_t value, int32_t total) {
  _upgradeBar->GetObject().SetActive(enabled);
  if (enabled) _upgradeBar->Setup(value, total);
}

void RewardItemView::SetupDescription(bool enabled, const std::string& text) {
  _itemDescription->GetObject().SetActive(enabled);
  _itemDescription->Value = text;
}

}  // namespace Skelder
