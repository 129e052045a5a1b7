#pragma once

#include "engine/canvas/RectTransform.h"

namespace Skelder {

// Converts points in the world of the canvases to places on the screen and back. The camera looks along the z
// axis and always sees a height of 10 units, so canvas positions are small numbers and not pixels.
class CanvasCamera final : public Component {
public:
  static constexpr float OrthographicSize = 5;  // half the visible height
  // canvases with a greater depth are above others
  float Depth = 0;

  // x and y start at the bottom left corner, in pixels or from 0 to 1. z is the distance in front of the
  // camera.
  Vec3 WorldToScreen(Vec3 point) const;
  Vec3 ScreenToWorld(Vec3 screenPoint) const;
  Vec3 WorldToViewport(Vec3 point) const;
  Vec3 ViewportToWorld(Vec3 viewportPoint) const;

  static constexpr auto Fields = FieldList(Field("Depth", &CanvasCamera::Depth));
};

// The root of a screen's elements. Its rectangle is the whole screen in canvas units: 2202 by 1125, but wider
// or higher on screens with other proportions.
class Canvas final : public Component {
public:
  static constexpr float DesignWidth = 2202, DesignHeight = 1125;

  CanvasCamera& Camera() const { return *_camera; }
  // Adapts its rectangle to the size of the screen. Called before each frame.
  void FitToScreen();
  // Places and measures everything on it, as the next frame will show it.
  void LayOut();

  // Players tap fast on this screen, for example to break a chest. It doesn't wait for a pause after the taps
  // on the former screen.
  bool TakesFastTaps = false;
  // For so many seconds after a tap on this screen, further taps at its place press nothing on the next one.
  double PauseAfterTap = 0.3;

  static constexpr auto Fields = FieldList(Field("TakesFastTaps", &Canvas::TakesFastTaps),
                                           Field("PauseAfterTap", &Canvas::PauseAfterTap));

protected:
  void ValuesSet() override { FitToScreen(); }
  void Awake() override { FitToScreen(); }

private:
  Ref<CanvasCamera> _camera;
};

// Converts a point on the screen to the element's own space in canvas units. The origin is its pivot.
Vec2 ToLocal(const RectTransform& rect, Vec2 screenPosition);

// Returns how many pixels a canvas unit has.
float CanvasScale(float screenWidth, float screenHeight);

// Fades everything below it, and can make it ignore touches.
class AlphaGroup final : public Component {
public:
  float Alpha = 1;
  bool Interactable = true;  // false makes its controls ignore touches
  bool TakesTouches = true;  // false lets touches pass through to what is behind it
  static constexpr auto Fields =
      FieldList(Field("Alpha", &AlphaGroup::Alpha), Field("Interactable", &AlphaGroup::Interactable),
                Field("TakesTouches", &AlphaGroup::TakesTouches));
};

// Its children are only visible and can only be touched inside its rectangle.
class Mask2D final : public Component {};

}  // namespace Skelder
