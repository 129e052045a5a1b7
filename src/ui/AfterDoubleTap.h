#pragma once

#include "engine/Signal.h"
#include "engine/Tween.h"

namespace Skelder {

// Connects a button or the background of a popup a moment after the popup has appeared. Otherwise the second
// tap of a double tap, whose first tap has opened the popup, would buy or close what the player hasn't read.
inline void ConnectAfterDoubleTap(SceneObject& popup, Signal<>& tapped, std::function<void()> handler) {
  constexpr double doubleTap = 0.3;
  DelayedCall(popup, doubleTap, [&tapped, handler = std::move(handler)] { tapped.ConnectForever(handler); });
}

}  // namespace Skelder
