#pragma once

#include <array>
#include <optional>

#include "engine/Json.h"
#include "engine/SceneObject.h"

namespace Skelder {

// A rectangle with its corner of smallest x and y. Canvas units, y up.
struct Area {
  float X = 0, Y = 0, Width = 0, Height = 0;

  bool operator==(const Area&) const = default;
  float Right() const { return X + Width; }
  float Top() const { return Y + Height; }
  Vec2 Size() const { return {Width, Height}; }
  Vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
  // The point at a share of its width and height.
  Vec2 At(Vec2 share) const { return {X + Width * share.x, Y + Height * share.y}; }
  bool Contains(Vec2 p) const { return p.x >= X && p.x <= Right() && p.y >= Y && p.y <= Top(); }
  Area Grown(float by) const { return {X - by, Y - by, Width + 2 * by, Height + 2 * by}; }
};

// Which part of the parent's rectangle an edge follows, as shares of its width and height. In templates a
// name
// ("TopLeft", "Center", "Fill", "FillTop" for a strip along the top, ...) or [minX, minY, maxX, maxY].
struct Anchors {
  Vec2 Min{0.5f, 0.5f}, Max{0.5f, 0.5f};
  std::optional<Vec2> Pivot;  // of a named one
  void ReadFrom(const JsonValue& json);
};

// The rectangle of a canvas element. Its corners follow the anchors on the parent's rectangle; its pivot is
// where the scene object stands, around which it turns and scales. Moving the object moves the rectangle and
// the other way round. Under a new parent it stays where SceneObject::SetParent has put it.
//
//   "Rect": { "Anchor": "TopRight", "Position": [-40, -40], "Size": [300, 120] }
//   "Rect": { "Anchor": "Fill", "Margins": [20, 20, 20, 100] }      left, top, right, bottom
//
// A named anchor brings its pivot along unless "Pivot" says otherwise.
class RectTransform final : public Component {
public:
  Vec2 AnchorMin() const { return _anchors.Min; }
  Vec2 AnchorMax() const { return _anchors.Max; }
  void SetAnchors(Vec2 min, Vec2 max);
  Vec2 Pivot() const { return _pivot; }
  void SetPivot(Vec2 pivot);
  // Where the pivot is, from where the anchors would put it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  // By how much it is larger than the space between its anchors.
  Vec2 SizeDelta() const { return _sizeDelta; }
  void SetSizeDelta(Vec2 delta) { _sizeDelta = delta; }

  Vec2 Size() const;
  // Whatever the anchors are.
  void SetSize(Vec2 size);
  void SetWidth(float width) { SetSize({width, Size().y}); }
  void SetHeight(float height) { SetSize({Size().x, height}); }
  // In its own space, whose origin is the pivot.
  Area Rect() const;

  // The same as the scene object's, which may be a frame old while a rectangle above it has changed.
  Vec3 Position() const;
  void SetPosition(Vec3 position);
  Vec3 LocalPosition() const;
  void SetLocalPosition(Vec3 position);
  // Where a share of its width and height lies: (0.5, 0.5) is its middle.
  Vec3 At(Vec2 share) const;
  // Bottom left, top left, top right, bottom right.
  std::array<Vec3, 4> WorldCorners() const;

  // Into another parent, where it takes the same place by its anchors.
  void MoveUnder(SceneObject* parent);
  // The parent's rectangle, or none.
  RectTransform* ParentRect() const;
  // Follows changes of the rectangle above it; the canvas does so for all of its elements before each frame.
  void Refresh() const;

protected:
  void ValuesSet() override;

private:
  Vec2 Reference() const;
  void RefreshAll() const;

  Anchors _anchors;
  Vec2 _pivot{0.5f, 0.5f};
  Vec2 _sizeDelta{100, 100};
  // Where the anchors put the pivot when last looked at, and on which parent
  mutable Vec2 _reference;
  mutable const SceneObject* _referenceParent = nullptr;

  // The template's values, until ValuesSet applies them
  std::optional<Anchors> _anchorValue;
  std::optional<Vec2> _pivotValue, _positionValue, _sizeValue;
  std::optional<std::vector<float>> _marginsValue;

public:
  static constexpr auto Fields =
      FieldList(Field("Anchor", &RectTransform::_anchorValue), Field("Pivot", &RectTransform::_pivotValue),
                Field("Position", &RectTransform::_positionValue), Field("Size", &RectTransform::_sizeValue),
                Field("Margins", &RectTransform::_marginsValue));
};

}  // namespace Skelder
