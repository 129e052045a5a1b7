#include "screens/options/OptionsViewController.h"

#include "metagame/MetagamePingClient.h"
#include "presentation/QualityManager.h"
#include "presentation/sound/SoundsManager.h"
#include "screens/Menus.h"
#include "services/BuildInfo.h"
#include "services/CustomerSupport.h"

namespace Skelder {

OptionsViewController::OptionsViewController(const ViewControllerFactory& screens)
    : ViewControllerOf(screens.View<"ui/OptionsView">()),
      _screens(screens),
      _shared(screens.Shared),
      _world(_view->GetWorld()),
      _accountLoginManager(_shared.BasicScreens, _shared.Clients, _shared.App, _shared.Wireframe,
                           [this] { OnLoginActionCompleted(); }) {
  SetupView();
}

void OptionsViewController::SetupView() {
  auto& preferences = _world.Service<PlayerPreferences>();
  auto& quality = _world.Service<QualityManager>();
  _view->Setup({.SoundFX = preferences.SoundFxOn,
                .Music = preferences.SoundMusicOn,
                .Quality = quality.Level(),
                .MaxFps = preferences.MaxFps},
               {.UpdateSoundFX = [&preferences](bool isOn) { preferences.SoundFxOn = isOn; },
                .UpdateMusic =
                    [this, &preferences](bool isOn) {
                      preferences.SoundMusicOn = isOn;
                      SoundsManager::OnMusicEnabled(_world, isOn);
                    },
                .UpdateRegion =
                    [this, &preferences](const std::string& region) {
                      preferences.Region = region;
                      // The backend returns the present team, and learns its new region.
                      if (_shared.Team.ActualTeam().HasMe()) _shared.Team.CreateTeam();
                    },
                .UpdateQuality = [&quality](int level) { quality.ApplyQualityLevel(level, true); },
                .UpdateMaxFps =
                    [this, &preferences](int framesPerSecond) {
                      preferences.MaxFps = framesPerSecond;
                      _shared.App.SetFrameRate(framesPerSecond);
                    },
                .CloseOptions = [this] { DismissAndDestroy(); },
                .SupportButtonClicked = [this] { SupportAction(); },
                .PlayerNameClicked = [this] { ChangePlayerName(); }});
  OfferRegions();
  _view->SetVersion("v" + BuildInfo::AppVersion(_world) + " (" + BuildInfo::BuildNumber(_world) + ")");
  _view->SetPlayerName(_shared.Clients.Caches.PlayerCache->Name);
  SetupProviderButtons();
}

// Offers only regions with match servers, because a search would find nothing elsewhere.
void OptionsViewController::OfferRegions() {
  const std::string current = _world.Service<PlayerPreferences>().Region;
  _view->SetupRegions(current.empty() ? std::vector<std::string>{} : std::vector{current}, current);
  MetagamePingClient::AskForRooms(
      _shared.Clients.Client, _lifetime.Bind([this](const MetagamePingClient::Rooms& rooms) {
        if (!_view || rooms.empty()) return;
        std::vector<std::string> regions;
        for (const auto& [region, host] : rooms) regions.push_back(region);
        _view->SetupRegions(regions, _world.Service<PlayerPreferences>().Region);
      }));
}

void OptionsViewController::Present() {
  _playerCacheChanged = _shared.Clients.Caches.PlayerCache->AddCacheObserverCallback(
      [this](const MetagamePlayerCache& cache) { _view->SetPlayerName(cache.Name); });
}

// Accounts

void OptionsViewController::SetupProviderButtons() {
  SetupProviderButton(*_view->FacebookButton, MetagameSyncProviderType::MetagameSyncProviderFacebook);
  SetupProviderButton(*_view->OsButton, MetagameSyncProviderType::MetagameSyncProviderGooglePlay);
}

void OptionsViewController::SetupProviderButton(ProviderButton& button, MetagameSyncProviderType type) {
  IMetagameSyncProvider& provider = _accountLoginManager.Provider(type);
  // Hidden if this device lacks the social network, and in the first run, which has no account yet.
  button.GetObject().SetActive(!provider.GetProviderName().empty() &&
                               _shared.Clients.Caches.PlayerCache->TutorialStep ==
                                   MetagameTutorialStepType::Complete);
  button.Setup(provider.GetProviderName(), provider.IsLogged(),
               [this, type](bool logged, GlobalButton&) { ProviderButtonAction(logged, type); });
}

void OptionsViewController::ProviderButtonAction(bool logged, MetagameSyncProviderType type) {
  if (std::exchange(_isLoggingIn, true)) return;
  if (!logged) return _accountLoginManager.LogIn(type);
  const auto self = shared_from_this();
  _accountLoginManager.LogOut(type);
  DismissAndDestroy();
}

void OptionsViewController::OnLoginActionCompleted() {
  _isLoggingIn = false;
  _shared.Clients.GetFriendsClient().GetFriends();  // adds the friends of the social network
  if (_view) SetupProviderButtons();
}

// Ways out

void OptionsViewController::SupportAction() {
  if (_isLoggingIn) return;
  _world.Service<Vorn::Iap>().Initialize({}, {});  // customer support needs this
  auto& support = _world.Service<Vorn::CustomerSupport>();
  support.Initialize(_shared.Clients.Caches.PlayerCache->PublicId());
  support.Show("OptionsViewController");
}

void OptionsViewController::ChangePlayerName() {
  if (!_isLoggingIn) _screens.OpenOver(*this, NameRequest);
}

}  // namespace Skelder
