#include "ui/TouchDrag.h"

#include <algorithm>

#include "engine/canvas/CanvasSystem.h"

namespace Skelder {

// True if an element is under the finger.
bool TouchDrag::UIClick(Vec2 position, bool checkTag) const {
  const auto hits = GetWorld().Service<CanvasSystem>().HitsAt(position);
  return std::ranges::any_of(
      hits, [&](const SceneObject* hit) { return !checkTag || hit->Tag() != "DontIgnoreDrag"; });
}

bool TouchDrag::InsideRects(Vec2 position) const {
  return std::ranges::any_of(IgnoreRects, [&](const Ref<RectTransform>& rect) {
    if (!rect || !rect->GetObject().IsActiveInHierarchy()) return false;
    const auto* canvas = rect->GetObject().GetInParents<Canvas>();
    const auto corners = rect->WorldCorners();
    const Vec3 low = canvas->Camera().WorldToScreen(corners[0]);
    const Vec3 high = canvas->Camera().WorldToScreen(corners[2]);
    return position.x > low.x && position.x < high.x && position.y > low.y && position.y < high.y;
  });
}

void TouchDrag::OnFrame() {
  for (const Touch& touch : GetWorld().Service<CanvasSystem>().Window().Input().Touches) {
    if (touch.Phase == TouchPhase::Began) {
      Begin(touch);
      continue;
    }
    auto finger = std::ranges::find(_fingers, touch.Finger, &Finger::TrackId);
    if (finger == _fingers.end()) continue;
    if (touch.Phase == TouchPhase::Moved || touch.Phase == TouchPhase::Stationary) {
      Follow(*finger, touch);
    } else {
      const Finger lifted = *finger;
      _fingers.erase(finger);
      End(lifted);
    }
  }
}

void TouchDrag::Begin(const Touch& touch) {
  if ((!MultiTouch && IsDragging()) || InsideRects(touch.Position) || UIClick(touch.Position, true)) return;
  _fingers.push_back({.TrackId = touch.Finger,
                      .StartPosition = touch.Position,
                      .LastPosition = touch.Position,
                      .StartTime = GetWorld().Time.GameSeconds,
                      .Pressure = touch.Pressure});
  CheckPressure(_fingers.back());
}

void TouchDrag::Follow(Finger& finger, const Touch& touch) {
  if (touch.Phase == TouchPhase::Moved && finger.StartedMovingTime == 0)
    finger.StartedMovingTime = GetWorld().Time.GameSeconds;
  constexpr float usualDensity = 160;
  const float density = GetWorld().Service<CanvasSystem>().Screen().DotsPerInch;
  finger.InputDelta =
      (touch.Position - finger.LastPosition) * (DragFactor / (density > 0 ? density : usualDensity));
  finger.LastPosition = touch.Position;
  finger.Pressure = touch.Pressure;
  CheckPressure(finger);
}

void TouchDrag::CheckPressure(const Finger& finger) {
  if (finger.Pressure > MinimumPressureToFire && !UIClick(finger.LastPosition, false)) PressureHappened();
}

void TouchDrag::End(const Finger& finger) {
  constexpr double longestTap = 0.2;
  if (Distance(finger.StartPosition, finger.LastPosition) < TapTolerance &&
      GetWorld().Time.GameSeconds - finger.StartTime < longestTap && !UIClick(finger.LastPosition, false))
    TapHappened(finger.LastPosition);
}

}  // namespace Skelder
