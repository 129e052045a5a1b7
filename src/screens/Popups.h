#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "engine/Routine.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// A screen on which popups may appear unasked.
class IMenu {
public:
  virtual ~IMenu() = default;
  // Unless this is the main menu.
  virtual void OpenMainMenu() = 0;
};

// Everything that appears unasked waits here: friend requests, invitations, bought chests, questions to the
// player. They appear one after another, each on the current menu as soon as it has no other popup and no
// loading screen covers it.
class Popups {
public:
  Popups(World& world, const SceneWireframe& wireframe);
  ~Popups() { _watch.Stop(); }

  // Returns no popup when the reason for it has gone meanwhile.
  using Make = std::function<std::shared_ptr<IViewController>()>;
  // Ignored while a popup with the same key is waiting or shown.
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
