#pragma once

#include <array>
#include <optional>

#include "engine/Json.h"
#include "engine/SceneObject.h"

namespace Skelder {

// A rectangle in canvas units. X and Y are its bottom left corner, and y points up.
struct Area {
  float X = 0, Y = 0, Width = 0, Height = 0;

  bool operator==(const Area&) const = default;
  float Right() const { return X + Width; }
  float Top() const { return Y + Height; }
  Vec2 Size() const { return {Width, Height}; }
  Vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
  // Returns a point inside it. `share` is from 0 to 1 in both directions.
  Vec2 At(Vec2 share) const { return {X + Width * share.x, Y + Height * share.y}; }
  bool Contains(Vec2 p) const { return p.x >= X && p.x <= Right() && p.y >= Y && p.y <= Top(); }
  Area Grown(float by) const { return {X - by, Y - by, Width + 2 * by, Height + 2 * by}; }
};

// To which part of the parent's rectangle the edges are attached, as shares of its width and height. In
// templates, this is a name ("TopLeft", "Center", "Fill", "FillTop" for a strip along the top, ...) or [minX,
// minY, maxX, maxY].
struct Anchors {
  Vec2 Min{0.5f, 0.5f}, Max{0.5f, 0.5f};
  std::optional<Vec2> Pivot;  // only set by names
  void ReadFrom(const JsonValue& json);
};

// The rectangle of an element on a canvas. Its edges are attached to the parent's rectangle by anchors. Its
// pivot is the position of the scene object, and the centre of its rotation and scale. Moving the object also
// moves the rectangle, and the other way round.
//
//   "Rect": { "Anchor": "TopRight", "Position": [-40, -40], "Size": [300, 120] }
//   "Rect": { "Anchor": "Fill", "Margins": [20, 20, 20, 100] }      left, top, right, bottom
//
// A named anchor also sets the pivot, unless "Pivot" has another value.
class RectTransform final : public Component {
public:
  Vec2 AnchorMin() const { return _anchors.Min; }
  Vec2 AnchorMax() const { return _anchors.Max; }
  void SetAnchors(Vec2 min, Vec2 max);
  Vec2 Pivot() const { return _pivot; }
  void SetPivot(Vec2 pivot);
  // Moves the pivot to the middle of the element, which stays where it is. Call this before an animation
  // scales or turns an element that is attached to a corner.
  void CenterPivot();
  // The position of the pivot relative to the place that the anchors give it.
  Vec2 AnchoredPosition() const;
  void SetAnchoredPosition(Vec2 position);
  // How much larger it is than the space between its anchors.
  void SetSizeDelta(Vec2 delta) { _sizeDelta = delta; }

  Vec2 Size() const;
  // Sets the size, whatever the anchors are.
  void SetSize(Vec2 size);
  void SetWidth(float width) { SetSize({width, Size().y}); }
  void SetHeight(float height) { SetSize({Size().x, height}); }
  // In its own space, with the pivot as the origin.
  Area Rect() const;

  // The position of the scene object. Unlike the object's own function, it takes changes above it in this
  // frame into account.
  Vec3 Position() const;
  void SetPosition(Vec3 position);
  Vec3 LocalPosition() const;
  void SetLocalPosition(Vec3 position);
  // Returns the world position of a point inside it: (0.5, 0.5) is its middle.
  Vec3 At(Vec2 share) const;
  // Returns the bottom left, top left, top right and bottom right corners.
  std::array<Vec3, 4> WorldCorners() const;

  // Moves it to another parent. Its place there depends on its anchors.
  void MoveUnder(SceneObject* parent);
  // Returns the parent's rectangle, or null.
  RectTransform* ParentRect() const;
  // Adapts it to changes of the rectangles above it. The canvas calls this for all elements before each
  // frame.
  void Refresh() const;

protected:
  void ValuesSet() override;

private:
  Vec2 Reference() const;
  void RefreshAll() const;

  Anchors _anchors;
  Vec2 _pivot{0.5f, 0.5f};
  Vec2 _sizeDelta{100, 100};
  // The pivot's place according to the anchors, and the parent, when they were last used.
  mutable Vec2 _reference;
  mutable const SceneObject* _referenceParent = nullptr;

  // The values from the template, until ValuesSet applies them.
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
