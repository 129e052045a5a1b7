#pragma once

#include "screens/Menus.h"
#include "screens/Popups.h"
#include "screens/menu/NavigationView.h"
#include "screens/menu/StatusView.h"

namespace Skelder {

// The base class for the views of all menus. The template needs the objects "NavigationView" and
// "StatusView", which are created from the templates with these names. They must be on a "MovablePanel",
// which a ViewScreenAdapter keeps away from the notch.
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

// What all menus have in common: both bars, which lead to other menus, and the reaction when the team's match
// starts.
class MenuController : public SceneViewController, public IMenu {
public:
  // `self` is the name of this menu. Its tab is marked and doesn't open it again.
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
  // Derived classes must call these. SetupView fills the bars. Present doesn't call it.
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
  void SetupSound() const;

  const std::string_view _self;
  std::vector<Connection> _observers, _buttons;
};

// Derive menus from this class, with their own view:
//
//   class ShopViewController final : public MenuViewController<ShopView> {
//   public:
//     explicit ShopViewController(const ViewControllerFactory& screens)
//         : ViewControllerOf(screens.View<"ui/ShopView">(), screens, Shop) {}
template <class T>
using MenuViewController = ViewControllerOf<T, MenuController, false>;

}  // namespace Skelder
