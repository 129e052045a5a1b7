#pragma once

#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"

// How elements receive touches. A touch goes to the components of the touched element. If none of them
// handles it, it goes to the nearest parent that does. Each finger has a number; the mouse is finger 0.
namespace Skelder {

struct PointerEvent {
  int Finger = 0;
  Vec2 Position;            // pixels from the bottom left corner
  Vec2 Delta;               // since the finger's last event
  Vec2 PressPosition;       // where the touch began
  double PressSeconds = 0;  // how long the finger has been on the screen
  bool IsDragging = false;
  Ref<SceneObject> Pressed;  // the topmost element where the touch began
  Ref<SceneObject> Hit;      // the topmost element under the finger now
};

class IPointerDown {
public:
  virtual ~IPointerDown() = default;
  virtual void OnPointerDown(const PointerEvent& event) = 0;
};
// Called on the element that received the press, wherever the finger is lifted.
class IPointerUp {
public:
  virtual ~IPointerUp() = default;
  virtual void OnPointerUp(const PointerEvent& event) = 0;
};
// The finger was pressed and lifted on the same element, without a drag.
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
  // True starts the drag with the first movement. Otherwise the first pixels still count as a tap.
  virtual bool DragsAtOnce() const { return false; }
  // False leaves a drag in this direction to a parent, such as a list. If there is none, it comes all the
  // same.
  virtual bool TakesDrag(Vec2) const { return true; }
};
// A finger that was on the screen before an element appeared there doesn't touch it. While WaitsForFinger
// returns true, such a finger begins its touch anew: on this element, where and when it came down. This
// happens before the frame's other touches, because the finger may already move on or be lifted in the frame
// in which the element appears.
class ITakesEarlierFinger {
public:
  virtual ~ITakesEarlierFinger() = default;
  virtual bool WaitsForFinger() const = 0;
};
class IWheel {
public:
  virtual ~IWheel() = default;
  virtual void OnWheel(const PointerEvent& event, float notches) = 0;
};

}  // namespace Skelder
