#include "engine/canvas/Layout.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

const Needs<LayoutGroup, RectTransform> needs;

namespace {
constexpr Vec2 TopLeft{0, 1};

bool SetSize(RectTransform& rect, Vec2 size) {
  Vec2 change = size - rect.Size();
  if (std::abs(change.x) < 0.01f && std::abs(change.y) < 0.01f) return false;
  rect.SetSize(size);
  return true;
}

// `corner` is the child's top left corner, relative to that of the parent. y points down.
bool PlaceChild(RectTransform& child, Vec2 corner) {
  if (child.AnchorMin() != TopLeft || child.AnchorMax() != TopLeft) {
    Vec2 size = child.Size();
    child.SetAnchors(TopLeft, TopLeft);
    child.SetSize(size);
  }
  Vec2 size = child.Size(), pivot = child.Pivot();
  Vec2 position{corner.x + pivot.x * size.x, -corner.y - (1 - pivot.y) * size.y};
  if (auto* element = child.Get<LayoutElement>()) position += element->Offset;
  Vec2 change = position - child.AnchoredPosition();
  if (std::abs(change.x) < 0.01f && std::abs(change.y) < 0.01f) return false;
  child.SetAnchoredPosition(position);
  return true;
}
}  // namespace

void LayoutGroup::ValuesSet() {
  if (Padding.size() != 4)
    throw ContentError(GetObject().Name + ": Padding: expected left, top, right and bottom");
}

std::vector<RectTransform*> LayoutGroup::Placed() const {
  std::vector<RectTransform*> placed;
  for (SceneObject* child : GetObject().Children()) {
    auto* rect = child->IsActive() ? child->Get<RectTransform>() : nullptr;
    auto* element = rect ? child->Get<LayoutElement>() : nullptr;
    if (rect && !(element && element->IgnoreLayout)) placed.push_back(rect);
  }
  return placed;
}

bool LayoutGroup::LayOut() {
  return Kind == LayoutKind::Grid ? LayOutGrid() : LayOutLine();
}

bool LayoutGroup::LayOutLine() {
  auto* own = Get<RectTransform>();
  if (!own) return false;
  auto children = Placed();
  bool isRow = Kind == LayoutKind::Row;
  auto along = [&](Vec2 v) { return isRow ? v.x : v.y; };
  auto across = [&](Vec2 v) { return isRow ? v.y : v.x; };
  auto make = [&](float a, float b) { return isRow ? Vec2{a, b} : Vec2{b, a}; };
  Vec2 padding{Padding[0] + Padding[2], Padding[1] + Padding[3]};
  Vec2 space = own->Size() - padding;

  float used = 0, widest = 0, shares = 0;
  for (RectTransform* child : children) {
    used += along(child->Size());
    widest = std::max(widest, across(child->Size()));
    auto* element = child->Get<LayoutElement>();
    shares += element ? element->Share : 1;
  }
  if (!children.empty()) used += along(Spacing) * static_cast<float>(children.size() - 1);

  bool moved = false;
  if (Expand && shares > 0 && std::abs(along(space) - used) > 0.01f) {
    float left = along(space) - used;
    for (RectTransform* child : children) {
      auto* element = child->Get<LayoutElement>();
      float size = along(child->Size()) + left * (element ? element->Share : 1) / shares;
      moved |= SetSize(*child, make(std::max(0.f, size), across(child->Size())));
    }
    used = along(space);
  }
  Vec2 align{Align.x, 1 - Align.y};  // relative to the top left corner
  float at = (isRow ? Padding[0] : Padding[1]) + (along(space) - used) * along(align);
  for (RectTransform* child : children) {
    if (Stretch) moved |= SetSize(*child, make(along(child->Size()), across(space)));
    float side = (isRow ? Padding[1] : Padding[0]) + (across(space) - across(child->Size())) * across(align);
    moved |= PlaceChild(*child, make(at, side));
    at += along(child->Size()) + along(Spacing);
  }
  _contentSize = make(used, widest) + padding;
  return moved;
}

bool LayoutGroup::LayOutGrid() {
  auto* own = Get<RectTransform>();
  if (!own) return false;
  auto children = Placed();
  Vec2 step = CellSize + Spacing;
  float space = own->Size().x - Padding[0] - Padding[2];
  int fitting = step.x > 0 ? static_cast<int>((space + Spacing.x + 0.01f) / step.x) : 1;
  int columns = Columns > 0 ? Columns : std::max(1, fitting);
  int count = static_cast<int>(children.size());
  int rows = (count + columns - 1) / columns;
  float width = static_cast<float>(std::min(columns, std::max(count, 1))) * step.x - Spacing.x;
  float left = Padding[0] + (space - width) * Align.x;
  bool moved = false;
  for (int i = 0; i < count; i++) {
    RectTransform& child = *children[static_cast<size_t>(i)];
    moved |= SetSize(child, CellSize);
    moved |= PlaceChild(child, {left + static_cast<float>(i % columns) * step.x,
                                Padding[1] + static_cast<float>(i / columns) * step.y});
  }
  float height = rows > 0 ? static_cast<float>(rows) * step.y - Spacing.y : 0;
  _contentSize = {width + Padding[0] + Padding[2], height + Padding[1] + Padding[3]};
  return moved;
}

bool SizeFitter::LayOut() {
  auto* rect = Get<RectTransform>();
  if (!rect) return false;
  Vec2 size = rect->Size(), wanted = size;
  if (auto* group = Get<LayoutGroup>()) {
    wanted = group->ContentSize();
  } else if (auto* graphic = Get<Graphic>()) {
    wanted = graphic->PreferredSize(Width ? MaxWidth : size.x);
    if (Width && MaxWidth > 0) wanted.x = std::min(wanted.x, MaxWidth);  // a text that can't wrap shrinks
  }
  return SetSize(*rect, {Width ? wanted.x : size.x, Height ? wanted.y : size.y});
}

bool AspectRatioFitter::LayOut() {
  auto* rect = Get<RectTransform>();
  RectTransform* parent = rect ? rect->ParentRect() : nullptr;
  if (!parent || Ratio <= 0) return false;
  Vec2 space = parent->Size();
  bool byWidth = (space.x / Ratio > space.y) == Covers;
  return SetSize(*rect, byWidth ? Vec2{space.x, space.x / Ratio} : Vec2{space.y * Ratio, space.y});
}

bool LayOutBelow(SceneObject& object) {
  bool moved = false;
  if (auto* aspect = object.Get<AspectRatioFitter>(); aspect && aspect->IsEnabled())
    moved |= aspect->LayOut();
  if (auto* rect = object.Get<RectTransform>()) {
    rect->Refresh();
    if (auto* observer = object.Get<ISizeObserver>()) observer->OnSized(rect->Size());
  }
  for (SceneObject* child : object.Children())
    if (child->IsActive()) moved |= LayOutBelow(*child);
  if (auto* group = object.Get<LayoutGroup>(); group && group->IsEnabled()) moved |= group->LayOut();
  if (auto* fitter = object.Get<SizeFitter>(); fitter && fitter->IsEnabled()) moved |= fitter->LayOut();
  return moved;
}

}  // namespace Skelder
