/*
 * Shows one hint image at a time, animates it and keeps it at its target. The Animate methods
 * place the image within _imagesContainer, while the Follow methods move the whole object, so the
 * two can be combined. OnLateFrame repeats the following until the target is lost, and then the
 * pointer hides itself. A drag can also move a joystick's knob, which must be released when the
 * hint changes or is hidden.
 */
#include "tutorial/PointerView.h"

#include "engine/view/Stage.h"

namespace Skelder {

namespace {

Vec2 VectorOf(PointerView::PointerDirection direction) {
  using enum PointerView::PointerDirection;
  switch (direction) {
    case Right:
      return {1, 0};
    case Bottom:
      return {0, -1};
    case Left:
      return {-1, 0};
    default:
      return {0, 1};
  }
}

}  // namespace

void PointerView::Bind(Elements& elements) {
  elements.Find("Images", _imagesContainer);
  elements.Find("LeftHand", _pointerLeftImage);
  elements.Find("RightHand", _pointerRightImage);
  elements.Find("Arrow", _arrowImage);
  elements.Find("HighlightSign", _highlightSign);
  elements.Find("Key", _key);
  elements.Find("KeyLabel", _keyLabel);
  elements.Find("Mouse", _mouse);
  _canvasGroup = &GetObject().GetOrAdd<AlphaGroup>();
}

void PointerView::SetShown(bool isShown) {
  _isShown = isShown;
  // Only the alpha changes. The object stays active, so following and a running drag go on while
  // it is hidden.
  _canvasGroup->Alpha = isShown ? 1.f : 0.f;
  if (!isShown) ReleaseStick();
}

// Following

void PointerView::FollowUIPosition(const RectTransform& target) {
  _followPosition = [to = Ref(&target)]() -> std::optional<Vec3> {
    if (!to) return {};
    return to->At({0.5f, 0.5f});
  };
  Follow();
}

void PointerView::FollowWorldPosition(const SceneObject& target) {
  _followPosition = [this, to = Ref(&target)]() -> std::optional<Vec3> {
    // The camera and the canvas are looked up anew for each position. If one of them is missing,
    // this counts as a lost target and hides the pointer.
    const Camera* eyes = Stage::MainCameraOf(GetWorld());
    const auto* canvas = GetObject().GetInParents<Canvas>();
    if (!to || !eyes || !canvas) return {};
    // The main camera turns the world position into a share of the viewport, and the canvas's
    // camera turns that into a place on the canvas. The depth seen by the main camera is dropped.
    const Vec3 seen = eyes->WorldToViewport(to->Position());
    return canvas->Camera().ViewportToWorld({seen.x, seen.y, 0});
  };
  // Follows at once, so that the pointer doesn't wait at its old place for the next late frame.
  Follow();
}

void PointerView::Follow() {
  const std::optional<Vec3> at = _followPosition();
  // The pointer keeps its own z, and so its depth on the canvas.
  if (at) return GetObject().SetPosition({at->x, at->y, GetObject().Position().z});
  // Following doesn't resume by itself: it takes a new call of a Follow method, and Show to make
  // the pointer visible.
  _followPosition = nullptr;
  Hide();
}

void PointerView::OnLateFrame() {
  if (_followPosition) Follow();
}

// Animations

void PointerView::Reset(const SceneObject& shown) {
  // A drag tween that went on would keep moving the container under the next image.
  _moveTween.Kill();
  ReleaseStick();
  for (SceneObject* part : {_pointerLeftImage.Get(), _pointerRightImage.Get(), _arrowImage.Get(),
                            _highlightSign.Get(), _key.Get(), _mouse.Get()})
    part->SetActive(part == &shown);
  _imagesContainer->SetAnchoredPosition({});
  _imagesContainer->GetObject().SetLocalRotation({});
  _highlightSign->SetLocalScale({1, 1, 1});
}

void PointerView::AnimateArrowMove(const AnimationData& data) {
  Reset(*_arrowImage);
  const Vec2 direction = VectorOf(data.Direction);
  // The arrow stands back from the target, against its direction: for Top, a distance of 100 and
  // no offset, it is at (0, -100).
  _imagesContainer->SetAnchoredPosition(data.Offset - direction * data.Distance);
  // The arrow image points up without rotation, hence the 90 degrees: Top gives 90 - 90 = 0, Right
  // gives 0 - 90 = -90.
  _imagesContainer->GetObject().SetLocalRotation(
      Quat::Euler({0, 0, std::atan2(direction.y, direction.x) * RadToDeg - 90}));
}

void PointerView::AnimateDragMove(const AnimationData& data, Joystick* stick) {
  Reset(data.LeftHand ? *_pointerLeftImage : *_pointerRightImage);
  // Must come after Reset, which releases the previous stick and clears _stick.
  _stick = stick;
  const Vec2 way = VectorOf(data.Direction) * data.Distance;
  _moveTween = NewTween(GetObject(), data.Duration.value_or(_animationMoveDurationInSeconds),
                        [this, way, offset = data.Offset](float share) {
                          _imagesContainer->SetAnchoredPosition(offset + way * share);
                          // The tween also runs while the pointer is hidden, so without this check
                          // it would move the knob that hiding has just released. The knob gets
                          // the movement without the offset: halfway through a drag of 100 to the
                          // right, it gets (50, 0).
                          if (_isShown && _stick) _stick->Demonstrate(way * share);
                        })
                   .SetLoops(-1);
}

void PointerView::AnimatePointerClick(float scale) {
  Reset(*_highlightSign);
  _highlightSign->SetLocalScale(Vec3{1, 1, 1} * scale);
}

void PointerView::AnimateKey(const std::string& label) {
  Reset(label.empty() ? *_mouse : *_key);
  _keyLabel->Value = label;
}

void PointerView::ReleaseStick() {
  // Puts the knob back to zero, otherwise it would stay where the drag left it.
  if (_stick) _stick->Demonstrate({});
  _stick = nullptr;
}

}  // namespace Skelder
