#pragma once

#include "engine/canvas/RectTransform.h"

namespace Skelder {

// Turns points of the canvases' own world into places on the screen and back. It looks along the z axis at a
// world 10 units high, whatever the screen: canvas positions are small numbers, not pixels.
class CanvasCamera final : public Component {
public:
  static constexpr float OrthographicSize = 5;  // half the height that it sees
  // Canvases of greater depth lie above others.
  float Depth = 0;

  // x and y from the bottom left corner, in pixels or from 0 to 1; z is how far in front of the camera.
  Vec3 WorldToScreen(Vec3 point) const;
  Vec3 ScreenToWorld(Vec3 screenPoint) const;
  Vec3 WorldToViewport(Vec3 point) const;
  Vec3 ViewportToWorld(Vec3 viewportPoint) const;

  static constexpr auto Fields = FieldList(Field("Depth", &CanvasCamera::Depth));
};

// The root of a screen's elements. Its rectangle is the whole screen in canvas units: 2202 by 1125, with more
// width on a wider screen and more height on a narrower one.
class Canvas final : public Component {
public:
  static constexpr float DesignWidth = 2202, DesignHeight = 1125;

  CanvasCamera& Camera() const { return *_camera; }
  // Makes its rectangle as large as the screen is now. Runs by itself before each frame.
  void FitToScreen();
  // Places and measures everything on it as the next frame will show it.
  void LayOut();

protected:
  void ValuesSet() override { FitToScreen(); }
  void Awake() override { FitToScreen(); }

private:
  Ref<CanvasCamera> _camera;
};

// A point of the screen in an element's own space, whose origin is its pivot. Canvas units.
Vec2 ToLocal(const RectTransform& rect, Vec2 screenPosition);

// Pixels in a canvas unit.
float CanvasScale(float screenWidth, float screenHeight);

// Fades everything below it, and can take it out of touch.
class AlphaGroup final : public Component {
public:
  float Alpha = 1;
  bool Interactable = true;  // whether controls react
  bool TakesTouches = true;  // whether anything is hit at all
  static constexpr auto Fields =
      FieldList(Field("Alpha", &AlphaGroup::Alpha), Field("Interactable", &AlphaGroup::Interactable),
                Field("TakesTouches", &AlphaGroup::TakesTouches));
};

// Its children are seen and touched only within its rectangle.
class Mask2D final : public Component {};

}  // namespace Skelder
