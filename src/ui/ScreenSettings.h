#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Pointer.h"
#include "engine/view/Window.h"

// How the screens, which are designed for 2202 by 1125 units, are adapted to the real screen.
namespace Skelder {

class World;
class Toggle;
class ToggleGroup;

class ScreenSettings {
public:
  static constexpr float DesignResolutionScreenWidth = Canvas::DesignWidth,
                         DesignResolutionScreenHeight = Canvas::DesignHeight;
  static constexpr float MaxScreenAspectRatio = DesignResolutionScreenWidth / DesignResolutionScreenHeight;

  explicit ScreenSettings(const ScreenInfo& screen) : _screen(screen) {}
  // Uses the size of the world's screen, or that of the design if there is no screen.
  static ScreenSettings Of(const World& world);

  // The width is always that of the design. The height is greater on a screen that is narrower than the
  // design.
  Vec2 GetDesignResolutionSize() const;
  float Width() const { return GetDesignResolutionSize().x; }
  float Height() const { return GetDesignResolutionSize().y; }
  // pixels in a canvas unit
  float Scale() const;
  bool IsExceededMaxScreenAspectRatio() const;
  // How many units the screen is wider than the design.
  float GetExceededWidth() const;
  // The size of a canvas that fills the screen.
  Vec2 CanvasSize() const { return {Width() + GetExceededWidth(), Height()}; }
  // How far the panels of matches and menus stay from the side of a very wide monitor. It is 0 on all others.
  float SideInset() const;
  // The width of the notch as a share of the screen's width.
  float NotchWidthPercentage() const;
  ScreenOrientation Orientation() const { return _screen.Orientation; }

private:
  ScreenInfo _screen;
};

// If the screen is wider than the design, keeps the canvas's elements inside a rectangle of the design's
// size, named "RootView". A dynamic adapter allows some more width, only moves the child "MovablePanel", and
// keeps to the side to which the device is turned.
class ViewScreenAdapter final : public Component, public IFrameObserver {
public:
  static constexpr float DynamicDesignWidth = 2319;
  void OnFrame() override;

private:
  bool _isDynamicAdapter = false;

public:
  static constexpr auto Fields = FieldList(Field("IsDynamicAdapter", &ViewScreenAdapter::_isDynamicAdapter));

protected:
  void Awake() override;

private:
  void Adapt();
  void AddRootView();
  void AnchorRootView();
  Vec2 DesignSize() const;

  Ref<SceneObject> _rootView;
  ScreenOrientation _screenOrientation = ScreenOrientation::LandscapeLeft;
};

// Enables an aspect-ratio fitter if a rectangle is too narrow.
class AspectRatioTrigger final : public Component {
public:
  Ref<AspectRatioFitter> _aspectRatioFitter;
  Ref<RectTransform> _rectTransform;
  float _minAspectRatioTrigger = 0;
  static constexpr auto Fields =
      FieldList(Field("Fitter", &AspectRatioTrigger::_aspectRatioFitter),
                Field("Rect", &AspectRatioTrigger::_rectTransform),
                Field("MinAspectRatio", &AspectRatioTrigger::_minAspectRatioTrigger));

protected:
  void Awake() override;
};

// Calls a function when its object is tapped.
class InputListener final : public Component, public IPointerClick {
public:
  std::function<void()> ClickCallback;
  void OnPointerClick(const PointerEvent&) override;

protected:
  void OnDestroy() override { ClickCallback = nullptr; }
};

namespace RectTransformExtensions {
Vec2 GetSizeByEdgeCoordinates(const RectTransform& rect);
}
namespace ToggleGroupExtensions {
// Returns the first toggle that is on, or null.
Toggle* GetActive(const ToggleGroup& group);
}  // namespace ToggleGroupExtensions

// Destroys all children of an object. They stop being its children at once, even though their destruction
// takes until the end of the frame.
void DestroyAllChildren(SceneObject& object);

}  // namespace Skelder
