#pragma once

#include "engine/canvas/Controls.h"
#include "screens/Menus.h"
#include "screens/rewards/RewardItemView.h"
#include "ui/View.h"

namespace Skelder {

// Gold or gems alone; a tap goes on. Empty until it has something to show: chests open above it.
class RewardView final : public CanvasView {
public:
  void Setup(std::function<void()> onScreenClicked, const MetagameItemDataMap& items, const Reward& reward);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<RewardItemView> _rewardItemView;
  Ref<Button> _viewButton;
};

// Shows what a purchase or a claim has brought: gold, gems and cards first, then each new character, then the
// chests, which the player opens one by one.
class RewardViewController final : public SceneViewControllerImplementation<RewardView> {
public:
  RewardViewController(const ViewControllerFactory& screens, EarnedRewards earned)
      : ViewControllerOf(screens.View("RewardView")), _screens(screens), _earned(std::move(earned)) {}

  void Dismiss() override {}

protected:
  void Present() override { ShowNext(); }

private:
  using Step = std::function<void()>;
  void PlanSteps();
  void ShowNext();
  void ShowCurrency(const Reward& reward);
  void ShowLoot(const Rewards& rewards, bool isNew);
  void OpenBoughtChest(const std::string& type);

  const ViewControllerFactory& _screens;
  const EarnedRewards _earned;
  std::deque<Step> _steps;
  bool _isPlanned = false;
};

}  // namespace Skelder
