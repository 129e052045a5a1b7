#include "screens/Popups.h"

#include <algorithm>

#include "engine/Log.h"

namespace Skelder {

Popups::Popups(World& world, const SceneWireframe& wireframe) : _wireframe(wireframe) {
  _watch = world.StartRoutine(Watch());
}

void Popups::Add(const std::string& key, Make make) {
  const auto shown = _shown.lock();
  const bool isShown = key == _shownKey && shown && shown->parentViewController();
  const bool isWaiting =
      std::ranges::any_of(_waiting, [&](const Waiting& other) { return other.Key == key; });
  if (!isShown && !isWaiting) _waiting.push_back({key, std::move(make)});
}

Routine Popups::Watch() {
  for (;; co_await NextFrame()) {
    if (_waiting.empty()) continue;
    const auto screen = _wireframe.CurrentViewController();  // this can be the loading screen
    const auto menu = std::dynamic_pointer_cast<ViewController>(screen);
    if (!dynamic_cast<IMenu*>(screen.get()) || menu->presentedViewController()) continue;
    Guarded([&] { ShowNext(*menu); });
  }
}

void Popups::ShowNext(ViewController& menu) {
  const Waiting next = std::move(_waiting.front());
  _waiting.pop_front();
  const auto popup = next.Popup();
  if (!popup) return;
  menu.PresentUnasked(popup);
  _shownKey = next.Key;
  _shown = std::dynamic_pointer_cast<ViewController>(popup);
}

}  // namespace Skelder
