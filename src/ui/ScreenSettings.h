#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Pointer.h"
#include "engine/view/Window.h"

// How the screens, laid out for 2202 by 1125 units, meet the real one.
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
  // Of the world's screen; the design's own where there is none.
  static ScreenSettings Of(const World& world);

  // Always as wide as the design; higher on a screen that is narrower than it.
  Vec2 GetDesignResolutionSize() const;
  float Width() const { return GetDesignResolutionSize().x; }
  float Height() const { return GetDesignResolutionSize().y; }
  // Pixels in a canvas unit
  float Scale() const;
  bool IsExceededMaxScreenAspectRatio() const;
  // By how many units the screen is wider than the design.
  float GetExceededWidth() const;
  // The share of the width that a notch takes.
  float NotchWidthPercentage() const;
  ScreenOrientation Orientation() const { return _screen.Orientation; }

private:
  ScreenInfo _screen;
};

// On a canvas whose screen is wider than its design, keeps what lies on it within a rectangle of the design's
// size, named "RootView". A dynamic one allows some more width, moves only the child "MovablePanel", and
// keeps to the side that the device is turned to.
class ViewScreenAdapter final : public Component, public IFrameObserver {
public:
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

// Switches an aspect-ratio fitter on when a rectangle is too narrow.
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

// Calls one function when its object is tapped.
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
// The first that is on, or none.
Toggle* GetActive(const ToggleGroup& group);
}  // namespace ToggleGroupExtensions

// Destroys what lies below an object; from now on none of it counts as its child, even while others still
// hear of its end.
void DestroyAllChildren(SceneObject& object);

}  // namespace Skelder
