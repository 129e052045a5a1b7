#pragma once

#include "engine/canvas/Controls.h"
#include "engine/canvas/TapGuard.h"
#include "screens/Menus.h"
#include "screens/rewards/RewardItemView.h"
#include "ui/View.h"

namespace Skelder {

// Shows gold or gems. A tap goes on. It is empty while chests open above it.
class RewardView final : public CanvasView {
public:
  void Setup(std::function<void()> onScreenClicked, const MetagameItemDataMap& items, const Reward& reward);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<RewardItemView> _rewardItemView;
  Ref<Button> _viewButton;
  Ref<TapGuard> _guard;
};

// Shows what the player has bought or claimed: first gold, gems and cards, then each new character, and then
// the chests, which the player opens one by one.
class RewardViewController final : public SceneViewControllerImplementation<RewardView> {
public:
  RewardViewController(const ViewControllerFactory& screens, EarnedRewards earned)
      : ViewControllerOf(screens.View<"ui/RewardView">()), _screens(screens), _earned(std::move(earned)) {}

  void Dismiss() override {}

protected:
  void Present() override { ShowNext(); }

private:
  using Step = std::function<void()>;
  void PlanSteps();
  void ShowNext();
  void ShowCurrency(const Reward& reward);
  void ShowLoot(const Rewards& rewards, bool isNew);
  const std::vector<MetagameChest>& BoughtChests() const;
  void OpenBoughtChest();

  const ViewControllerFactory& _screens;
  const EarnedRewards _earned;
  std::deque<Step> _steps;
  bool _isPlanned = false;
};

}  // namespace Skelder
