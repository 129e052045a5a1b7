#include "ui/Relay.h"

#include <algorithm>

#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Controls.h"

namespace Skelder {

namespace {
constexpr float LargerThanTarget = 1.05f;
}

void RelayClick::Hide() {
  GetObject().SetActive(false);
  _afterClicked = nullptr;
}

void RelayClick::OnPointerClick(const PointerEvent& event) {
  auto after = _afterClicked;
  if (auto* system = GetWorld().FindService<CanvasSystem>()) {
    for (SceneObject* hit : system->HitsAt(event.Position)) {
      // The picture of a button may be a part of it.
      auto* button = hit == &GetObject() ? nullptr : hit->GetInParents<Button>();
      if (!button) continue;
      button->OnPointerClick(event);
      break;
    }
  }
  if (after) after();
}

void TrackObjectClickListener::Setup(RectTransform& target, std::function<void()> callback) {
  _target = &target;
  _callback = std::move(callback);
  GetObject().SetActive(true);
  OnFrame();
}

void TrackObjectClickListener::OnPointerClick(const PointerEvent&) {
  if (auto callback = _callback) callback();
}

void TrackObjectClickListener::OnFrame() {
  auto* rect = Get<RectTransform>();
  if (!rect || !_target) return;
  Vec2 size = _target->Rect().Size() * LargerThanTarget;
  if (rect->Size() != size) rect->SetSize(size);
  Vec3 position = _target->Position();
  if (rect->Position() != position) rect->SetPosition(position);
}

void RelayOverlay::Bind(Elements& elements) {
  elements.Find("ClickRelay", _clickRelay);
  elements.FindIfAny("Surround", _surround);
}

void RelayOverlay::Setup(RectTransform& target, std::function<void()> relayCallback, Shape shape) {
  GetObject().SetActive(true);
  auto* own = target.Get<Image>();
  if (auto* image = _clickRelay->Get<Image>()) {
    bool takesItsOwn = shape == Shape::Default && own;
    image->Sprite = takesItsOwn ? own->Sprite : ShapeToSprite(shape);
    image->Radius = takesItsOwn ? own->Radius : 0;
  }
  _clickRelay->Setup(target, std::move(relayCallback));
  if (!_surround) return;
  // Its border reaches far beyond the screen; what it leaves open has the highlight's corners.
  constexpr float Corner = 30;
  Vec2 size = target.Rect().Size() * LargerThanTarget;
  float corner = shape == Shape::Circle ? std::min(size.x, size.y) / 2 : Corner;
  _surround->Radius = _surround->Border + corner;
}

void RelayOverlay::SetRelayCallback(std::function<void()> callback) {
  _clickRelay->SetCallback(std::move(callback));
}

}  // namespace Skelder
