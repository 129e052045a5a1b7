#pragma once

#include "engine/canvas/Controls.h"
#include "screens/lobby/UpgradeBar.h"

namespace Skelder {

// "objects/ui/CharUpgradeButton.json": shows the cards for a character's next level, and its price.
class CharUpgradeButton final : public BoundComponent {
public:
  // The number of cards is that of all levels together. `amountCost` is how many this level needs, and
  // `totalAmountCost` how many all levels up to it need.
  void Setup(int32_t goldCost, int32_t amountCost, int32_t totalAmountCost, int32_t currentAmount,
             std::function<void()> callback);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Text> _costLabel;
  Ref<Image> _backgroundImage, _bevelImage;
  Ref<UpgradeBar> _upgradeBar;
  std::function<void()> _callback;
  Color _commonColor, _commonBevelColor, _upgradeColor, _upgradeBevelColor;

public:
  static constexpr auto Fields = FieldList(Field("Common", &CharUpgradeButton::_commonColor),
                                           Field("CommonBevel", &CharUpgradeButton::_commonBevelColor),
                                           Field("Upgrade", &CharUpgradeButton::_upgradeColor),
                                           Field("UpgradeBevel", &CharUpgradeButton::_upgradeBevelColor));
};

}  // namespace Skelder
