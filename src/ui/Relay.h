#pragma once

#include "engine/Names.h"
#include "engine/Signal.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Pointer.h"

// Elements that cover others and pass taps on to them.
namespace Skelder {

// Covers the screen for one tap. The tap presses the first button under it, and then the action runs.
class RelayClick final : public Component, public IPointerClick {
public:
  void Setup(std::function<void()> afterClicked) { _afterClicked = std::move(afterClicked); }
  void Show() { GetObject().SetActive(true); }
  // The action will not run.
  void Hide();
  void OnPointerClick(const PointerEvent& event) override;

private:
  std::function<void()> _afterClicked;
};

// Covers an element, a little larger than it, and calls a function when it is tapped.
class TrackObjectClickListener final : public Component, public IPointerClick, public IFrameObserver {
public:
  void Setup(RectTransform& target, std::function<void()> callback);
  void SetCallback(std::function<void()> callback) { _callback = std::move(callback); }
  void OnPointerClick(const PointerEvent&) override;
  void OnFrame() override;

private:
  Ref<RectTransform> _target;
  std::function<void()> _callback;
};

// "objects/ui/RelayOverlay.json": covers the screen except for a highlight over one element, which receives
// its taps.
class RelayOverlay final : public BoundComponent, public IPointerClick {
public:
  enum class Shape : int32_t { Default = 0, Circle = 1, Rectangle = 2 };

  void Setup(RectTransform& target, std::function<void()> relayCallback, Shape shape);
  void SetRelayCallback(std::function<void()> callback);
  const std::string& ShapeToSprite(Shape shape) const { return shape == Shape::Circle ? circle : rectangle; }
  void OnBackgroundClick() { BackgroundClicked(); }
  void OnPointerClick(const PointerEvent&) override { OnBackgroundClick(); }

  Signal<> BackgroundClicked;
  PictureName circle = "HighlightCircle", rectangle = "HighlightRectangle";
  static constexpr auto Fields =
      FieldList(Field("Circle", &RelayOverlay::circle), Field("Rectangle", &RelayOverlay::rectangle));

protected:
  void Bind(Elements& elements) override;

private:
  Ref<TrackObjectClickListener> _clickRelay;
  Ref<Image> _surround;  // dims everything except the highlight
};

}  // namespace Skelder
