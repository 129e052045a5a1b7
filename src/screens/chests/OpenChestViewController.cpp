#include "screens/chests/OpenChestViewController.h"

#include "screens/lobby/PlayMode.h"
#include "screens/rewards/ReportUnlocked.h"

namespace Skelder {

OpenChestViewController::OpenChestViewController(const ViewControllerFactory& screens, ChestToOpen chest)
    : ViewControllerOf(screens.View<"ui/OpenChestView">()),
      _screens(screens),
      _shared(screens.Shared),
      _chest(std::move(chest)) {}

OpenChestViewController::OpenChestViewController(const ViewControllerFactory& screens, RewardsToShow rewards)
    : ViewControllerOf(screens.View<"ui/OpenChestView">()),
      _screens(screens),
      _shared(screens.Shared),
      _rewards(std::move(rewards)) {}

void OpenChestViewController::Present() {
  if (_chest) return Open();
  _view->Ceremonial().StartCeremonyRightAwayWithoutOpeningChest(
      BuildChestViewContent(_shared, _rewards->Earned), [this] { Close(); });
}

void OpenChestViewController::Open() {
  const bool isTutorial =
      _shared.Clients.Caches.PlayerCache->TutorialStep != MetagameTutorialStepType::Complete;
  _view->Setup(_shared.Data.MetagameItems->TryGetBrokenChestSprite(_chest->Chest.Type, 0), isTutorial);
  _view->Wait().Begin();
  const MetagameChestClient client = _shared.Clients.GetChestClient();
  const auto opened = _lifetime.Bind([this](const MetagameChestContent& content) { OnOpened(content); });
  const auto failed = _lifetime.Bind([this](const std::string& code) { OnFailed(code); });
  if (_chest->IsShopChest) return client.OpenShopChest(_chest->Chest.Type, opened, failed);

  // In place of the main menu it has to hear that the team's match begins.
  _teamMatchStarted = FollowTeam(_screens);
  _timeLeft = _chest->Chest.GetRemainingTime();
  _gemCost = _shared.Clients.Config->ChestConfig.GetGemsForTime(_timeLeft);
  client.OpenMatchChest(_chest->Chest.Id, _chest->Chest.Type, _gemCost, opened, failed);
}

void OpenChestViewController::OnOpened(const MetagameChestContent& content) {
  _view->Wait().End();
  ChestViewContent shown = BuildChestViewContent(_shared, content, content.ChestType);
  if (shown.IsEmpty()) return ShowError("Error", "chest_is_empty");
  const int32_t gold = shown.ObtainedSoftCurrency, gems = shown.ObtainedHardCurrency;
  _view->Ceremonial().StartCeremony(std::move(shown), [this] { Close(); });

  IAnalytics& analytics = _shared.Analytics;
  analytics.SoftVariation(gold);
  analytics.HardVariation(gems - _gemCost);
  if (!_chest->IsShopChest) analytics.OpenChest(content, _chest->Chest.League, _gemCost, _timeLeft);
  ReportUnlocked(analytics, content);
}

void OpenChestViewController::OnFailed(const std::string& code) {
  // Without a code, the chest's request wasn't sent, because the one before it has failed. That is mostly the
  // purchase, which tells the player itself.
  if (_chest->IsShopChest && code.empty()) {
    _view->GetWorld().StartRoutine(GoOnAfterReload(), _view.Get());
    return;
  }
  _view->Wait().End();
  IsUncertain(code) ? ShowError("uncertain_title", "uncertain") : ShowError("Error", "chest_not_opened");
}

Routine OpenChestViewController::GoOnAfterReload() {
  do co_await NextFrame();
  while (presentedViewController() || !_shared.Clients.Queue.CanSend());
  Close();
}

void OpenChestViewController::ShowError(const char* heading, const char* message) {
  // It would look as if the player could still open it.
  _view->Ceremonial().DeactivateChestImage();
  // Other requests may have failed together with this one, and their messages cover this screen.
  _shared.Wireframe.PresentNotice({heading, "", message, "Ok", _lifetime.Bind([this] { Close(); })});
}

void OpenChestViewController::OnBackPressed() {
  if (_view->Ceremonial().IsDone()) Close();
}

// The player can tap again before the screen has closed.
void OpenChestViewController::Close() {
  if (std::exchange(_isClosing, true)) return;
  if (_chest && !_chest->IsShopChest) return _screens.Open(MainMenu);
  DismissAndDestroy(_chest ? _chest->Then : _rewards->Then);
}

}  // namespace Skelder
