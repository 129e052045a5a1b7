#pragma once

#include "engine/canvas/Text.h"
#include "metagame/MetagameItemDataMap.h"
#include "screens/lobby/UpgradeBar.h"

namespace Skelder {

// "objects/ui/RewardItemView.json": one reward with its name, picture and amount. Its parts follow the size of
// its rectangle.
class RewardItemView final : public BoundComponent {
public:
  // The fallback is shown where there is no entry or picture for the item.
  void SetupReward(const MetagameItemDataMap& items, const std::string& itemId, const std::string& fallbackId,
                   int32_t amount);
  // Chests show none, and neither does an amount of 0.
  void SetAmount(int32_t amount, const MetagameItemData* item);
  void SetTitle(const std::string& text) { _itemTitle->Value = text; }
  void SetDisabled(bool disabled);
  void SetupUpgradeBar(bool enabled, int32_t value = 0, int32_t total = 0);
  void SetupDescription(bool enabled, const std::string& text = "");

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _itemTitle, _itemAmount, _itemDescription;
  Ref<Image> _itemImage;
  Ref<UpgradeBar> _upgradeBar;
  Color _softCurrencyColor, _hardCurrencyColor, _defaultColor;

public:
  static constexpr auto Fields = FieldList(Field("SoftCurrencyColor", &RewardItemView::_softCurrencyColor),
                                           Field("HardCurrencyColor", &RewardItemView::_hardCurrencyColor),
                                           Field("DefaultColor", &RewardItemView::_defaultColor));
};

}  // namespace Skelder
