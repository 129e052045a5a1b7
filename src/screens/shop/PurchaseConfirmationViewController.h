#pragma once

#include "screens/Menus.h"
#include "screens/rewards/RewardItemView.h"
#include "ui/Buttons.h"
#include "ui/View.h"

namespace Skelder {

// "objects/ui/PurchaseConfirmationView.json"
class PurchaseConfirmationView final : public CanvasView {
public:
  void Setup(const MetagameItemDataMap& items, const ShopProduct& product);
  Signal<>& OkClicked() const { return _confirmButton->OnClick(); }
  Signal<> CloseClicked;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<RewardItemView> _rewardView, _charRewardView;
  Ref<GlobalButton> _confirmButton;
  Ref<Button> _closeButton, _backgroundButton;
};

// Asks before the player spends gold or gems.
class PurchaseConfirmationViewController final
    : public SceneViewControllerImplementation<PurchaseConfirmationView> {
public:
  PurchaseConfirmationViewController(const ViewControllerFactory& screens, const ShopProduct& product,
                                     std::function<void()> onOkClicked);
  void Dismiss() override {}

protected:
  void Present() override {}
  void OnBackPressed() override { DismissAndDestroy(); }
};

inline constexpr ScreenName<SceneViewController, ShopProduct, std::function<void()>> PurchaseConfirmation{
    "PurchaseConfirmationViewController"};

}  // namespace Skelder
