#pragma once

#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"

// How elements hear fingers. An element's components get what happens on its rectangle or on one below it in
// the hierarchy that has no ear for it. Each finger is told apart; the mouse is finger 0.
namespace Skelder {

struct PointerEvent {
  int Finger = 0;
  Vec2 Position;            // pixels from the bottom left corner
  Vec2 Delta;               // since the finger's last event
  Vec2 PressPosition;       // where it went down
  double PressSeconds = 0;  // for how long it is down
  bool IsDragging = false;
  Ref<SceneObject> Pressed;  // the topmost element where it went down
  Ref<SceneObject> Hit;      // and where it is now
};

class IPointerDown {
public:
  virtual ~IPointerDown() = default;
  virtual void OnPointerDown(const PointerEvent& event) = 0;
};
// Heard by whoever heard the press, wherever the finger is lifted.
class IPointerUp {
public:
  virtual ~IPointerUp() = default;
  virtual void OnPointerUp(const PointerEvent& event) = 0;
};
// Down and up on the same element, without a drag by something above it.
class IPointerClick {
public:
  virtual ~IPointerClick() = default;
  virtual void OnPointerClick(const PointerEvent& event) = 0;
};
class IPointerEnter {
public:
  virtual ~IPointerEnter() = default;
  virtual void OnPointerEnter(const PointerEvent& event) = 0;
};
class IPointerExit {
public:
  virtual ~IPointerExit() = default;
  virtual void OnPointerExit(const PointerEvent& event) = 0;
};
class IDrag {
public:
  virtual ~IDrag() = default;
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent& event) = 0;
  virtual void OnEndDrag(const PointerEvent&) {}
  // From the first movement, instead of after some pixels that still count as a tap.
  virtual bool DragsAtOnce() const { return false; }
};
class IWheel {
public:
  virtual ~IWheel() = default;
  virtual void OnWheel(const PointerEvent& event, float notches) = 0;
};

}  // namespace Skelder
