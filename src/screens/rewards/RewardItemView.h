#pragma once

#include "engine/canvas/Text.h"
#include "metagame/MetagameItemDataMap.h"
#include "metagame/Reward.h"
#include "screens/lobby/UpgradeBar.h"

namespace Skelder {

// Returns the entry for a reward by its key, or otherwise by its type.
const MetagameItemData* FindItemData(const MetagameItemDataMap& items, const Reward& reward);

// "objects/ui/RewardItemView.json": a reward with its name, picture and amount. Its elements adapt to its
// size.
class RewardItemView final : public BoundComponent {
public:
  void SetupReward(const MetagameItemDataMap& items, const Reward& reward);
  // Chests have no amount. An amount of 0 isn't shown.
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
