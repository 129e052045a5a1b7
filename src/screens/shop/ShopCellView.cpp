#include "screens/shop/ShopCellView.h"

#include "engine/Numbers.h"
#include "ui/LocalizedText.h"

namespace Skelder {

UpgradeProgress CharacterProgress(const std::string& charId, const MetagameInventoryCache& inventory,
                                  const MetagameCharacterConfig& config) {
  const MetagameCharacter* owned = inventory.Find(charId);
  if (!owned) return {0, config.GetAmountToUpgrade(charId, 0)};
  return {config.GetAmount(charId, owned->Level, owned->Amount),
          config.GetAmountToUpgrade(charId, owned->Level)};
}

// One cell

void ShopCellView::Bind(Elements& elements) {
  elements.Find("Face", _face);
  elements.Find("Product", _productPanel);
  elements.Find("Reward", _rewardView);
  elements.Find("ItemImage", _picture);
  elements.Find("PriceBar", _priceBar);
  elements.Find("Price", _priceText);
  elements.Find("Currency", _currencyImage);
  elements.Find("BoughtMark", _boughtMark);
  elements.Find("Locked", _lockedPanel);
  elements.Find("LockedText", _lockedText);
  elements.Find("LockedLeague", _lockedLeague);
}

void ShopCellView::SetLook(const ShopCellLook& look) {
  _face->Color = look.Top;
  _face->Bottom = look.Bottom;
  _priceBar->Color = look.PriceTop;
  _priceBar->Bottom = look.PriceBottom;
  _picture->SetSize(look.PictureSize);
  _picture->SetAnchoredPosition(look.PicturePosition);
}

void ShopCellView::Setup(const MetagameItemDataMap& items, const ShopProduct& product, const Reward& reward,
                         const std::string& priceText) {
  GetObject().SetActive(true);
  _lockedPanel->SetActive(false);
  _productPanel->SetActive(true);
  _priceText->Value = priceText;
  _currencyImage->Sprite = items.GetItemSprite(product.CurrencyAssetKey());
  _currencyImage->GetObject().SetActive(!_currencyImage->Sprite.empty());
  SetupReward(items, reward, product.IsOfferBought);
  _boughtMark->SetActive(product.IsOfferBought);
  if (product.IsOfferBought) _rewardView->SetupUpgradeBar(false);
}

void ShopCellView::SetupLocked(int32_t league, bool isLeagueReached) {
  GetObject().SetActive(true);
  _productPanel->SetActive(false);
  _lockedPanel->SetActive(true);
  _lockedLeague->Value = std::to_string(league);
  _lockedText->Value = isLeagueReached
                           ? Localized(GetWorld(), "offer_tomorrow")
                           : Localized(GetWorld(), "UNLOCKS AT LEAGUE {0}", {std::to_string(league)});
}

void ShopCellView::SetupReward(const MetagameItemDataMap& items, const Reward& reward, bool isOfferBought) {
  _rewardView->SetupReward(items, reward);
  _rewardView->SetDisabled(isOfferBought);
}

// A cell of a section

void ShopCellContainerView::SetLook(const ShopCellLook& look) {
  for (const ShopCellLook* each : {&_freeCharacter, &_free, &_character, &_item, &_plain})
    if (each->Extra) each->Extra->SetActive(each->Extra == look.Extra);
  _cell->SetLook(look);
}

void ShopCellContainerView::Setup(const MetagameItemDataMap& items, const ShopProduct& product,
                                  const std::string& priceText, const Owned& owned) {
  if (product.IsOfferLocked() || product.Rewards.empty()) {
    SetLook(_plain);
    return _cell->SetupLocked(product.UnlockLeague, product.UnlockLeague <= owned.League);
  }
  const Reward& reward = product.Rewards[0];
  const MetagameItemData* item = FindItemData(items, reward);
  const MetagameItemType type = item ? item->ItemType : MetagameItemType::Other;
  const bool isFree = product.IsFree() && !product.IsOfferBought;
  if (type == MetagameItemType::Char) {
    SetLook(isFree ? _freeCharacter : _character);
    const UpgradeProgress progress = CharacterProgress(reward.Type, owned.Inventory, owned.CharacterConfig);
    _cell->UpdateUpgradeBar(ClampTo<int32_t>(int64_t{progress.Value} + reward.Amount), progress.Total);
  } else if (type == MetagameItemType::Item) {
    SetLook(isFree ? _free : _item);
    const bool has = owned.Items.HasItem(reward.Type);
    _cell->UpdateUpgradeBar(has ? owned.Items.GetItem(reward.Type).CurrentAmount : 0,
                            has ? owned.Items.GetItem(reward.Type).AmountToUpgrade
                                : owned.Items.GetAmountForFirstUpgrade(reward.Type));
  } else {
    SetLook(isFree ? _free : _plain);
  }
  _cell->Setup(items, product, reward, priceText);
}

}  // namespace Skelder
