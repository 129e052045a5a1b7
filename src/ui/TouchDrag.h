#pragma once

#include <vector>

#include "engine/Signal.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/RectTransform.h"
#include "engine/view/Window.h"

namespace Skelder {

// Follows fingers that touch the screen beside its elements, to turn or move what is behind them. A drag can
// also begin on an element with the tag "DontIgnoreDrag", but a tap on it doesn't count.
class TouchDrag final : public Component, public IFrameObserver {
public:
  struct Finger {
    int TrackId = 0;
    Vec2 StartPosition, LastPosition;  // in pixels
    Vec2 InputDelta;  // since the last frame, in a unit that doesn't depend on the screen's resolution
    double StartTime = 0;
    double StartedMovingTime = 0;  // 0 before the finger moves
    float Pressure = 0;
  };

  float DragFactor = 0.4f;
  std::vector<Ref<RectTransform>> IgnoreRects;  // touches that begin there are ignored
  bool MultiTouch = false;
  float TapTolerance = 0.1f;  // in pixels
  float MinimumPressureToFire = 5;

  Signal<Vec2> TapHappened;
  Signal<> PressureHappened;

  bool IsDragging() const { return !_fingers.empty(); }
  // In the order in which they touched the screen
  const std::vector<Finger>& Fingers() const { return _fingers; }

  void OnFrame() override;
  static constexpr auto Fields =
      FieldList(Field("DragFactor", &TouchDrag::DragFactor), Field("IgnoreRects", &TouchDrag::IgnoreRects),
                Field("MultiTouch", &TouchDrag::MultiTouch), Field("TapTolerance", &TouchDrag::TapTolerance),
                Field("MinimumPressureToFire", &TouchDrag::MinimumPressureToFire));

private:
  void Begin(const Touch& touch);
  void Follow(Finger& finger, const Touch& touch);
  void End(const Finger& finger);
  void CheckPressure(const Finger& finger);
  bool InsideRects(Vec2 position) const;
  bool UIClick(Vec2 position, bool checkTag) const;

  std::vector<Finger> _fingers;
};

// Reports drags and taps on a scroll area.
class ScrollObserver final : public Component, public IDrag, public IPointerClick {
public:
  Signal<> OnClickCallback;
  Signal<Vec2> OnDragCallback;  // pixels since the last event
  bool IsDragging = false;

  void OnBeginDrag(const PointerEvent&) override { IsDragging = true; }
  void OnDrag(const PointerEvent& event) override { OnDragCallback(event.Delta); }
  void OnEndDrag(const PointerEvent&) override { IsDragging = false; }
  void OnPointerClick(const PointerEvent&) override { OnClickCallback(); }
};

}  // namespace Skelder
