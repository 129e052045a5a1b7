#include "screens/rewards/RewardViewController.h"

#include <algorithm>

#include "screens/chests/OpenChestViewController.h"

namespace Skelder {

void RewardView::Bind(Elements& elements) {
  elements.Find("RewardItem", _rewardItemView);
  elements.Find("ViewButton", _viewButton);
  elements.Find("ViewButton", _guard);
  _rewardItemView->GetObject().SetActive(false);
}

void RewardView::Setup(std::function<void()> onScreenClicked, const MetagameItemDataMap& items,
                       const Reward& reward) {
  _rewardItemView->GetObject().SetActive(true);
  _rewardItemView->SetupReward(items, reward);
  _guard->Restart();  // otherwise a double tap would skip the second of two rewards
  _viewButton->OnClick.ConnectForever([this, tapped = std::move(onScreenClicked)] {
    const auto then = tapped;
    _viewButton->OnClick.Clear();
    _rewardItemView->GetObject().SetActive(false);
    then();
  });
}

void RewardViewController::PlanSteps() {
  Rewards plain, newCharacters;
  for (const Reward& reward : _earned.Rewards) {
    if (reward.Category == RewardCategory::Chest) continue;
    const bool isNew = reward.Category == RewardCategory::Character &&
                       std::ranges::count(_earned.NewCharacters, reward.Type) > 0;
    (isNew ? newCharacters : plain).push_back(reward);
  }
  const bool hasCards = std::ranges::any_of(
      plain, [](const Reward& reward) { return reward.Category != RewardCategory::Currency; });
  if (hasCards) {
    _steps.push_back([this, plain] { ShowLoot(plain, false); });
  } else {
    for (const char* currency : {"soft", "hard"})
      if (const auto found = std::ranges::find(plain, currency, &Reward::Type); found != plain.end())
        _steps.push_back([this, reward = *found] { ShowCurrency(reward); });
  }
  for (const Reward& reward : newCharacters) _steps.push_back([this, reward] { ShowLoot({reward}, true); });
  // Earlier chests may still be waiting. They open first. The last step is for a chest that couldn't be
  // opened because the connection was lost: the reload has brought it back.
  if (!RewardsOf(_earned.Rewards, RewardCategory::Chest).empty())
    _steps.insert(_steps.end(), BoughtChests().size() + 1, [this] { OpenBoughtChest(); });
}

void RewardViewController::ShowNext() {
  if (!std::exchange(_isPlanned, true)) PlanSteps();
  if (_steps.empty()) return DismissAndDestroy();
  const Step next = std::move(_steps.front());
  _steps.pop_front();
  next();
}

void RewardViewController::ShowCurrency(const Reward& reward) {
  _view->Setup([this] { ShowNext(); }, *_screens.Shared.Data.MetagameItems, reward);
}

void RewardViewController::ShowLoot(const Rewards& rewards, bool isNew) {
  EarnedRewards shown{rewards};
  if (isNew) shown.NewCharacters = _earned.NewCharacters;
  // All rewards may come from another version of the game.
  if (BuildChestViewContent(_screens.Shared, shown).IsEmpty()) return ShowNext();
  PresentViewController(
      _screens.Create(Skelder::ShowLoot, RewardsToShow{std::move(shown), [this] { ShowNext(); }}));
}

const std::vector<MetagameChest>& RewardViewController::BoughtChests() const {
  return _screens.Shared.Clients.Caches.ChestCache->ShopChests;
}

void RewardViewController::OpenBoughtChest() {
  if (BoughtChests().empty()) return ShowNext();
  PresentViewController(_screens.Create(
      OpenChest,
      ChestToOpen{.Chest = BoughtChests().front(), .Then = [this] { ShowNext(); }, .IsShopChest = true}));
}

}  // namespace Skelder
