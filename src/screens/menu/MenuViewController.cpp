#include "screens/menu/MenuViewController.h"

#include "presentation/sound/SoundsManager.h"
#include "screens/lobby/PlayMode.h"

namespace Skelder {

void MenuView::Bind(Elements& elements) {
  elements.Find("NavigationView", _navigationView);
  elements.Find("StatusView", _statusView);
}

MenuController::MenuController(const ViewControllerFactory& screens, ScreenName<SceneViewController> self)
    : _screens(screens), _shared(screens.Shared), _self(self.Name) {}

bool MenuController::IsTutorialComplete() const {
  return _shared.Clients.Caches.PlayerCache->TutorialStep == MetagameTutorialStepType::Complete;
}

// Changing the screen

void MenuController::GoTo(ScreenName<SceneViewController> menu) {
  if (menu.Name == _self) return;
  _screens.Open(menu);
}

void MenuController::GoToOnceComplete(ScreenName<SceneViewController> menu) {
  if (IsTutorialComplete()) GoTo(menu);
}

void MenuController::OptionsButtonCallback() {
  if (!presentedViewController()) _screens.OpenOver(*this, Options);
}

// The bars

void MenuController::SetupView() {
  using Tab = NavigationView::Tab;
  NavigationView& navigation = Bars().Navigation();
  std::optional<Tab> current;
  _buttons.clear();
  const auto add = [&](Tab tab, ScreenName<SceneViewController> menu, std::function<void()> open) {
    if (menu.Name == _self) current = tab;
    _buttons.push_back(navigation.Button(tab).OnClick().Connect(std::move(open)));
  };
  add(Tab::Home, MainMenu, [this] { OpenMainMenu(); });
  add(Tab::Characters, SelectionMenu, [this] { OpenCharSelection(); });
  add(Tab::Friends, Friends, [this] { OpenFriendsList(); });
  add(Tab::Shop, Shop, [this] { OpenShop(); });
  navigation.SetMarker(_shared.Clients.Caches.PlayerCache->TutorialStep, current);

  const StatusView& status = Bars().Status();
  _buttons.push_back(status.OnLeague().Connect([this] { OpenTrophyRoad(); }));
  _buttons.push_back(status.OnSettings().Connect([this] { OptionsButtonCallback(); }));
  _buttons.push_back(status.OnGold().Connect([this] { OpenShop(); }));
  _buttons.push_back(status.OnGems().Connect([this] { OpenShop(); }));
  ShowStatus();
}

void MenuController::ShowStatus() {
  const MetagamePlayerCache& player = *_shared.Clients.Caches.PlayerCache;
  Bars().Status().Setup({.Gems = player.Gems,
                         .Gold = player.Gold,
                         .PlayerName = player.Name,
                         .Trophies = player.Trophies,
                         .TrophiesPercentage = player.TrophiesPercentage(),
                         .League = player.League,
                         .LeagueSprite = _shared.Data.LeagueSprite(player.League),
                         .ShowPrizeBalloon = player.HasRewardToCollect().has_value()});
}

// Ends the sound of a match, because each menu can follow one.
void MenuController::SetupSound() const {
  World& world = View()->GetWorld();
  SoundsManager::ResetListener(world);  // it is where the match was, too far away to hear the animals here
  SoundsManager::SetState(world, "Main_Menu", "Main_Theme");
  SoundsManager::PlayMusic(world, SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
}

void MenuController::Present() {
  SetupSound();
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  _observers.push_back(caches.InventoryCache->AddCacheObserverCallback([this](auto&) { ShowStatus(); }));
  _observers.push_back(caches.PlayerCache->AddCacheObserverCallback([this](MetagamePlayerCache& player) {
    ShowStatus();
    constexpr int32_t firstWithOffers = 1;
    if (player.League == firstWithOffers) _shared.Clients.GetMetagameShopClient().FetchOffersIfNeeded();
  }));
  _observers.push_back(FollowTeam(_screens));
}

}  // namespace Skelder
