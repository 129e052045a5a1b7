#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "engine/Routine.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// A screen on which popups can appear by themselves.
class IMenu {
public:
  virtual ~IMenu() = default;
  // Does nothing if this is the main menu.
  virtual void OpenMainMenu() = 0;
};

// Shows popups that the player hasn't opened: friend requests, invitations, bought chests and questions. They
// appear one after another, on the present menu. Each waits until the menu has no other popup and isn't
// covered by the loading screen.
class Popups {
public:
  Popups(World& world, const SceneWireframe& wireframe);
  ~Popups() { _watch.Stop(); }

  // Returns null if the popup is no longer needed.
  using Make = std::function<std::shared_ptr<IViewController>()>;
  // Does nothing if a popup with the same key is already waiting or visible.
  void Add(const std::string& key, Make make);

private:
  struct Waiting {
    std::string Key;
    Make Popup;
  };
  Routine Watch();
  void ShowNext(ViewController& menu);

  const SceneWireframe& _wireframe;
  std::deque<Waiting> _waiting;
  std::string _shownKey;
  std::weak_ptr<ViewController> _shown;
  RoutineHandle _watch;
};

}  // namespace Skelder
