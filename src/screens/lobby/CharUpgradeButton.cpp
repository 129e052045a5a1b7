#include "screens/lobby/CharUpgradeButton.h"

#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void CharUpgradeButton::Bind(Elements& elements) {
  elements.Find("Cost", _costLabel);
  elements.Find("Face", _backgroundImage);
  elements.Find("Lip", _bevelImage);
  elements.Find("UpgradeBar", _upgradeBar);
}

void CharUpgradeButton::Bound() {
  if (auto* button = Get<Button>())
    button->OnClick.ConnectForever([this] {
      SoundsManager::Play(SoundType::ButtonCommon, GetObject());
      if (_callback) _callback();
    });
}

void CharUpgradeButton::Setup(int32_t goldCost, int32_t amountCost, int32_t totalAmountCost,
                              int32_t currentAmount, std::function<void()> callback) {
  const bool canUpgrade = currentAmount >= totalAmountCost;
  _callback = std::move(callback);
  _costLabel->Value = std::to_string(goldCost);
  _upgradeBar->Setup(amountCost + currentAmount - totalAmountCost, amountCost);
  _backgroundImage->Color = canUpgrade ? _upgradeColor : _commonColor;
  _bevelImage->Color = canUpgrade ? _upgradeBevelColor : _commonBevelColor;
}

}  // namespace Skelder
