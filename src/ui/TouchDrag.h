#pragma once

#include <vector>

#include "engine/Signal.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/RectTransform.h"
#include "engine/view/Window.h"

namespace Skelder {

// Follows fingers that go down beside all elements, to turn or move what lies behind the screen. An element
// with the tag "DontIgnoreDrag" lets a drag begin on it, but swallows taps.
class TouchDrag final : public Component, public IFrameObserver {
public:
  struct Finger {
    int TrackId = 0;
    Vec2 StartPosition, LastPosition;  // pixels
    Vec2 InputDelta;                   // since the last frame, alike on screens of every density
    double StartTime = 0;
    double StartedMovingTime = 0;  // 0 until then
    float Pressure = 0;
  };

  float DragFactor = 0.4f;
  std::vector<Ref<RectTransform>> IgnoreRects;  // touches that begin there don't count
  bool MultiTouch = false;
  float TapTolerance = 0.1f;  // pixels
  float MinimumPressureToFire = 5;

  Signal<Vec2> TapHappened;
  Signal<> PressureHappened;

  bool IsDragging() const { return !_fingers.empty(); }
  const std::vector<Finger>& Fingers() const { return _fingers; }  // in the order in which they went down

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

// On a scroll area: tells whoever can't scroll it by itself of drags and taps.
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
