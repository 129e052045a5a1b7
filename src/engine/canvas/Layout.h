#pragma once

#include "engine/canvas/RectTransform.h"

// Components that place elements by rules. They work before each frame; Canvas::LayOut does it at once.
namespace Skelder {

enum class LayoutKind { Row, Column, Grid };
constexpr auto EnumTable(LayoutKind) {
  return EnumNames<LayoutKind>(
      {{"Row", LayoutKind::Row}, {"Column", LayoutKind::Column}, {"Grid", LayoutKind::Grid}});
}

// Places its active children one after another, in their order, as large as they want to be.
class LayoutGroup final : public Component {
public:
  LayoutKind Kind = LayoutKind::Column;
  std::vector<float> Padding{0, 0, 0, 0};  // left, top, right, bottom
  Vec2 Spacing;
  // Where they lie in the space that is left: (0, 1) is the top left corner.
  Vec2 Align{0, 1};
  bool Stretch = false;  // makes them as high as the row, or as wide as the column
  bool Expand = false;   // shares out the space that is left
  Vec2 CellSize;         // of a grid
  int Columns = 0;       // of a grid; 0 is as many as fit

  // Of all children with spacing and padding, as last placed
  Vec2 ContentSize() const { return _contentSize; }
  // True when something has moved.
  bool LayOut();

  static constexpr auto Fields =
      FieldList(Field("Kind", &LayoutGroup::Kind), Field("Padding", &LayoutGroup::Padding),
                Field("Spacing", &LayoutGroup::Spacing), Field("Align", &LayoutGroup::Align),
                Field("Stretch", &LayoutGroup::Stretch), Field("Expand", &LayoutGroup::Expand),
                Field("CellSize", &LayoutGroup::CellSize), Field("Columns", &LayoutGroup::Columns));

protected:
  void ValuesSet() override;

private:
  std::vector<RectTransform*> Placed() const;
  bool LayOutLine();
  bool LayOutGrid();
  Vec2 _contentSize;
};

// One child of a layout group, as the group sees it.
class LayoutElement final : public Component {
public:
  bool IgnoreLayout = false;  // it stands where its rectangle says
  float Share = 1;            // of the space that an expanding group gives away
  Vec2 Offset;                // from where the group puts it
  static constexpr auto Fields =
      FieldList(Field("IgnoreLayout", &LayoutElement::IgnoreLayout), Field("Share", &LayoutElement::Share));
};

// Makes its rectangle as large as its text or its layout group wants to be.
class SizeFitter final : public Component {
public:
  bool Width = false, Height = false;
  float MaxWidth = 0;  // of a text that wraps; 0 has none
  Vec2 Extra;          // on top
  bool LayOut();
  static constexpr auto Fields =
      FieldList(Field("Width", &SizeFitter::Width), Field("Height", &SizeFitter::Height),
                Field("MaxWidth", &SizeFitter::MaxWidth), Field("Extra", &SizeFitter::Extra));
};

// Keeps its rectangle's width to height at a ratio: as large as fits into the parent, or as covers it.
class AspectRatioFitter final : public Component {
public:
  float Ratio = 1;
  bool Covers = false;
  bool LayOut();
  static constexpr auto Fields =
      FieldList(Field("Ratio", &AspectRatioFitter::Ratio), Field("Covers", &AspectRatioFitter::Covers));
};

// A component whose parts go by the size of its rectangle. They are laid out after it has heard of that.
class ISizeObserver {
public:
  virtual ~ISizeObserver() = default;
  virtual void OnSized(Vec2 size) = 0;
};

// All of the above on an object and below it. True when something has moved, which may call for another
// round.
bool LayOutBelow(SceneObject& object);

}  // namespace Skelder
