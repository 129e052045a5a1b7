#pragma once

#include "engine/Lifetime.h"
#include "screens/Menus.h"
#include "screens/chests/OpenChestView.h"

namespace Skelder {

// Rewards without a chest, which are shown as if they came from one.
struct RewardsToShow {
  EarnedRewards Earned;
  std::function<void()> Then;
};
inline constexpr ScreenName<SceneViewController, RewardsToShow> ShowLoot{"ShowLoot"};

// Asks the backend to open a chest, and shows the player what was in it.
class OpenChestViewController final : public SceneViewControllerImplementation<OpenChestView> {
public:
  OpenChestViewController(const ViewControllerFactory& screens, ChestToOpen chest);
  OpenChestViewController(const ViewControllerFactory& screens, RewardsToShow rewards);

  void Dismiss() override {}

protected:
  void Present() override;
  void OnBackPressed() override;

private:
  void Open();
  void OnOpened(const MetagameChestContent& content);
  void OnFailed(const std::string& code);
  // Lets a bought chest open after the reload.
  Routine GoOnAfterReload();
  void ShowError(const char* heading, const char* message);
  void Close();

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  const std::optional<ChestToOpen> _chest;
  const std::optional<RewardsToShow> _rewards;
  int64_t _timeLeft = 0;
  int32_t _gemCost = 0;
  bool _isClosing = false;
  Connection _teamMatchStarted;
  Lifetime _lifetime;
};

}  // namespace Skelder
