#include "engine/canvas/RectTransform.h"

#include "engine/canvas/Paint.h"

namespace Skelder {

namespace {
struct NamedAnchor {
  std::string_view Name;
  Vec2 Min, Max, Pivot;
};
constexpr NamedAnchor NamedAnchors[] = {
    {"TopLeft", {0, 1}, {0, 1}, {0, 1}},
    {"Top", {0.5f, 1}, {0.5f, 1}, {0.5f, 1}},
    {"TopRight", {1, 1}, {1, 1}, {1, 1}},
    {"Left", {0, 0.5f}, {0, 0.5f}, {0, 0.5f}},
    {"Center", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}},
    {"Right", {1, 0.5f}, {1, 0.5f}, {1, 0.5f}},
    {"BottomLeft", {0, 0}, {0, 0}, {0, 0}},
    {"Bottom", {0.5f, 0}, {0.5f, 0}, {0.5f, 0}},
    {"BottomRight", {1, 0}, {1, 0}, {1, 0}},
    {"Fill", {0, 0}, {1, 1}, {0.5f, 0.5f}},
    {"FillTop", {0, 1}, {1, 1}, {0.5f, 1}},
    {"FillMiddle", {0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}},
    {"FillBottom", {0, 0}, {1, 0}, {0.5f, 0}},
    {"FillLeft", {0, 0}, {0, 1}, {0, 0.5f}},
    {"FillCenter", {0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}},
    {"FillRight", {1, 0}, {1, 1}, {1, 0.5f}},
};

Vec2 Times(Vec2 a, Vec2 b) {
  return {a.x * b.x, a.y * b.y};
}
}  // namespace

void Anchors::ReadFrom(const JsonValue& json) {
  if (json.IsString()) {
    std::string known;
    for (const NamedAnchor& anchor : NamedAnchors) {
      if (anchor.Name == json.AsString()) {
        Min = anchor.Min;
        Max = anchor.Max;
        Pivot = anchor.Pivot;
        return;
      }
      known += (known.empty() ? "" : ", ") + std::string(anchor.Name);
    }
    json.Fail("one of " + known + " or [minX, minY, maxX, maxY]");
  }
  if (!json.IsArray() || json.Size() != 4) json.Fail("the name of an anchor or [minX, minY, maxX, maxY]");
  auto part = [&](size_t at) { return static_cast<float>(json.At(at).AsNumber()); };
  Min = {part(0), part(1)};
  Max = {part(2), part(3)};
}

void RectTransform::ValuesSet() {
  Vec2 position = AnchoredPosition();
  if (_anchorValue) {
    _anchors = *_anchorValue;
    if (_anchorValue->Pivot) _pivot = *_anchorValue->Pivot;
  }
  if (_pivotValue) _pivot = *_pivotValue;
  if (_sizeValue) _sizeDelta = *_sizeValue;
  // If the anchors are apart, the rectangle fills the space between them, whatever size another template has
  // set.
  if (_anchors.Min.x != _anchors.Max.x) _sizeDelta.x = 0;
  if (_anchors.Min.y != _anchors.Max.y) _sizeDelta.y = 0;
  if (_positionValue) position = *_positionValue;
  if (_marginsValue) {
    if (_marginsValue->size() != 4)
      throw ContentError(GetObject().Name + ": Margins: expected left, top, right and bottom");
    auto [left, top, right, bottom] =
        std::array{(*_marginsValue)[0], (*_marginsValue)[1], (*_marginsValue)[2], (*_marginsValue)[3]};
    if (_anchors.Min.x != _anchors.Max.x) {
      _sizeDelta.x = -left - right;
      position.x = Lerp(left, -right, _pivot.x);
    }
    if (_anchors.Min.y != _anchors.Max.y) {
      _sizeDelta.y = -top - bottom;
      position.y = Lerp(bottom, -top, _pivot.y);
    }
  }
  _anchorValue.reset();
  _pivotValue.reset();
  _sizeValue.reset();
  _positionValue.reset();
  _marginsValue.reset();
  SetAnchoredPosition(position);
}

RectTransform* RectTransform::ParentRect() const {
  SceneObject* parent = GetObject().Parent();
  return parent ? parent->Get<RectTransform>() : nullptr;
}

Vec2 RectTransform::Reference() const {
  RectTransform* parent = ParentRect();
  if (!parent) return {};
  return parent->Rect().At(_anchors.Min + Times(_anchors.Max - _anchors.Min, _pivot));
}

void RectTransform::Refresh() const {
  Vec2 reference = Reference();
  const SceneObject* parent = GetObject().Parent();
  bool isElsewhere = _referenceParent && parent != _referenceParent;
  _referenceParent = parent;
  if (reference == _reference) return;
  Vec2 moved = isElsewhere ? Vec2{} : reference - _reference;
  _reference = reference;
  GetObject().SetLocalPosition(GetObject().LocalPosition() + Vec3{moved.x, moved.y, 0});
}

void RectTransform::RefreshAll() const {
  if (RectTransform* parent = ParentRect()) parent->RefreshAll();
  Refresh();
}

void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
  _anchors.Min = min;
  _anchors.Max = max;
  Refresh();
}

void RectTransform::SetPivot(Vec2 pivot) {
  _pivot = pivot;
  Refresh();
}

void RectTransform::CenterPivot() {
  Refresh();
  const Vec2 middle = Affine::Of(GetObject()) * Rect().Center();
  SetPivot({0.5f, 0.5f});
  SetLocalPosition({middle.x, middle.y, GetObject().LocalPosition().z});
}

Vec2 RectTransform::AnchoredPosition() const {
  Refresh();
  Vec3 local = GetObject().LocalPosition();
  return Vec2{local.x, local.y} - _reference;
}

void RectTransform::SetAnchoredPosition(Vec2 position) {
  Refresh();
  Vec2 local = position + _reference;
  GetObject().SetLocalPosition({local.x, local.y, GetObject().LocalPosition().z});
}

Vec2 RectTransform::Size() const {
  if (_anchors.Min == _anchors.Max) return _sizeDelta;
  RectTransform* parent = ParentRect();
  return _sizeDelta + (parent ? Times(_anchors.Max - _anchors.Min, parent->Size()) : Vec2{});
}

void RectTransform::SetSize(Vec2 size) {
  _sizeDelta += size - Size();
}

Area RectTransform::Rect() const {
  Vec2 size = Size();
  return {-_pivot.x * size.x, -_pivot.y * size.y, size.x, size.y};
}

Vec3 RectTransform::Position() const {
  RefreshAll();
  return GetObject().Position();
}
void RectTransform::SetPosition(Vec3 position) {
  RefreshAll();
  GetObject().SetPosition(position);
}
Vec3 RectTransform::LocalPosition() const {
  Refresh();
  return GetObject().LocalPosition();
}
void RectTransform::SetLocalPosition(Vec3 position) {
  Refresh();
  GetObject().SetLocalPosition(position);
}

void RectTransform::MoveUnder(SceneObject* parent) {
  Vec2 position = AnchoredPosition();
  GetObject().SetParent(parent, false);
  SetAnchoredPosition(position);
}

Vec3 RectTransform::At(Vec2 share) const {
  RefreshAll();
  Vec2 point = Rect().At(share);
  return GetObject().ToWorld({point.x, point.y, 0});
}

std::array<Vec3, 4> RectTransform::WorldCorners() const {
  return {At({0, 0}), At({0, 1}), At({1, 1}), At({1, 0})};
}

}  // namespace Skelder
