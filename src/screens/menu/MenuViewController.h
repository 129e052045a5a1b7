#pragma once

#include "screens/Menus.h"
#include "screens/Popups.h"
#include "screens/menu/NavigationView.h"
#include "screens/menu/StatusView.h"

namespace Skelder {

// The base of each menu's view. Its template has the objects "NavigationView" and "StatusView", made from
// the templates of these names, on a "MovablePanel" that a ViewScreenAdapter keeps off the device's notch.
class MenuView : public CanvasView {
public:
  NavigationView& Navigation() const { return *_navigationView; }
  StatusView& Status() const { return *_statusView; }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<NavigationView> _navigationView;
  Ref<StatusView> _statusView;
};

// What all menus do: both bars with the ways to the other menus, and the team's match when it starts.
class MenuController : public SceneViewController, public IMenu {
public:
  // `self` is the menu's own name: its tab is marked, and it isn't opened again.
  MenuController(const ViewControllerFactory& screens, ScreenName<SceneViewController> self);

  void OpenMainMenu() override { GoTo(MainMenu); }
  void OpenCharSelection() { GoTo(SelectionMenu); }
  // These do nothing until the tutorial is complete.
  void OpenFriendsList() { GoToOnceComplete(Friends); }
  void OpenShop() { GoToOnceComplete(Shop); }
  void OpenLeague() { GoToOnceComplete(Leagues); }
  void OpenTrophyRoad() { GoToOnceComplete(TrophyRoad); }
  void OptionsButtonCallback();

protected:
  // Both are to be called by the menu's own. SetupView fills the bars; Present doesn't call it.
  void Present() override;
  void Dismiss() override { _observers.clear(); }
  virtual void SetupView();

  bool IsTutorialComplete() const;

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;

private:
  void GoTo(ScreenName<SceneViewController> menu);
  void GoToOnceComplete(ScreenName<SceneViewController> menu);
  MenuView& Bars() const { return dynamic_cast<MenuView&>(*View()); }
  void ShowStatus();

  const std::string_view _self;
  std::vector<Connection> _observers, _buttons;
};

// A menu derives from this with its own view:
//
//   class ShopViewController final : public MenuViewController<ShopView> {
//   public:
//     explicit ShopViewController(const ViewControllerFactory& screens)
//         : ViewControllerOf(screens.View("ShopView"), screens, Shop) {}
template <class T>
using MenuViewController = ViewControllerOf<T, MenuController, false>;

}  // namespace Skelder
