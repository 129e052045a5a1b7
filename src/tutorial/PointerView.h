#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"
#include "hud/Joystick.h"

namespace Skelder {

// "objects/ui/PointerView.json": shows a new player where to go or what to touch. It can be an arrow, a hand
// that drags or taps, a key, or a mouse.
class PointerView final : public BoundComponent, public ILateFrameObserver {
public:
  enum class PointerDirection { Top, Right, Bottom, Left };
  struct AnimationData {
    float Distance = 100;  // in canvas units
    PointerDirection Direction = PointerDirection::Top;
    std::optional<float> Duration;  // seconds for a drag; by default, as the template says
    Vec2 Offset;
    bool LeftHand = true;
  };

  void Show() { SetShown(true); }
  void Hide() { SetShown(false); }
  bool IsShown() const { return _isShown; }

  // The pointer hides itself when its target is destroyed.
  void FollowUIPosition(const RectTransform& target);
  void FollowWorldPosition(const SceneObject& target);

  // The arrow keeps some distance and points at its target.
  void AnimateArrowMove(const AnimationData& data);
  // The hand repeatedly slides away from its target. The knob of `stick` moves with it.
  void AnimateDragMove(const AnimationData& data, Joystick* stick = nullptr);
  void AnimatePointerClick(float scale);
  // Shows a key with this label, or the mouse if it is "".
  void AnimateKey(const std::string& label);

  void OnLateFrame() override;  // after the camera has moved

protected:
  void Bind(Elements& elements) override;
  void OnDisable() override { ReleaseStick(); }

private:
  void SetShown(bool isShown);
  void Reset(const SceneObject& shown);
  void ReleaseStick();
  void Follow();

  Ref<RectTransform> _imagesContainer;
  Ref<SceneObject> _pointerLeftImage, _pointerRightImage, _arrowImage, _highlightSign, _key, _mouse;
  Ref<Text> _keyLabel;
  Ref<AlphaGroup> _canvasGroup;
  bool _isShown = true;
  std::function<std::optional<Vec3>()> _followPosition;
  Tween _moveTween;
  Ref<Joystick> _stick;
  float _animationMoveDurationInSeconds = 0.9f;  // set by the template

public:
  static constexpr auto Fields =
      FieldList(Field("AnimationMoveDurationInSeconds", &PointerView::_animationMoveDurationInSeconds));
};

}  // namespace Skelder
