#pragma once

#include "engine/Signal.h"
#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "ui/ScreenSettings.h"

// Lists and grids of the menus: a controller holds the entries, a grid the views made for them. The layout
// group on the grid's content places these in their order.
namespace Skelder {

struct Cell {
  int32_t Index = 0;  // written by the controller
  std::string ItemId;
};
struct CellContext {
  int32_t Index = 0;
  std::string ItemId;
};

enum class CellTransition : int32_t { None = 0, Scale = 1, FadeIn = 2, Translate = 3 };

// The base of each item of a list or grid, whoever made it.
class CellView : public BoundComponent {
public:
  int32_t Index = 0;
  bool ShouldBlockClick = false;  // taps do nothing
  Signal<const Cell&> UpdatedByIndex;

  // Once for each cell
  void SetupInput(int32_t index, std::function<void(CellView&)> clickCallback);
  void OnClick();
  // Shrinks it shortly; again from the same size when that is still going on.
  void AnimPunchScale(float magnitude);
  void UpdateByIndex(const Cell& cell) { UpdatedByIndex(cell); }

  // Entries that begin later the higher the index is: by `delayFactor` seconds each.
  void ScaleIn(float duration, float delayFactor, float scaleFactor);
  void FadeIn(float initialAlpha, float duration, float delayFactor);
  void TranslateX(float duration, float delayFactor, int32_t translation);

  static constexpr auto Fields = FieldList(Field("ShouldBlockClick", &CellView::ShouldBlockClick));

protected:
  void Bind(Elements&) override {}

private:
  Ref<InputListener> _inputListener;
  std::function<void(CellView&)> _clickCallback;
  Vec3 _initialLocalScale;
  Tween _scaleTween;  // its entry or the punch of a tap
};

class CellCollectionView : public Component {
public:
  using CellViews = std::vector<Ref<CellView>>;
  const CellViews& cellViews() const { return _cellViews; }
  CellView* Cell(size_t index) const { return _cellViews.at(index).Get(); }
  size_t Count() const { return _cellViews.size(); }
  virtual void ResetCellViews(CellViews views) = 0;
  virtual void ClearCellViews() = 0;

protected:
  CellViews _cellViews;
};

class CellGrid final : public CellCollectionView {
public:
  // Under which the cell views live
  SceneObject* Content() const { return _content.Get(); }
  void AddToGrid(SceneObject& cell);
  void ResetCellViews(CellViews views) override { _cellViews = std::move(views); }
  void ClearCellViews() override;

private:
  Ref<SceneObject> _content;

public:
  static constexpr auto Fields = FieldList(Field("Content", &CellGrid::_content));
};

class ICellCollectionDelegate {
public:
  virtual ~ICellCollectionDelegate() = default;
  virtual void OnCellsUpdated(int32_t tag) = 0;
};

class CellCollectionController final {
public:
  using Factory = std::function<CellView&(const CellContext&)>;

  CellCollectionController(int32_t tag, ICellCollectionDelegate* delegate, CellCollectionView& view)
      : Tag(tag), Delegate(delegate), _view(&view) {}

  // Replaces the whole collection. Only the first time the cells make an entry.
  void Reset(std::vector<Cell> cells, const Factory& makeCell, CellTransition transition);
  void SetCells(std::vector<Cell> cells);
  // None before the first reset
  const std::optional<std::vector<Cell>>& AllCells() const { return _cells; }

  const int32_t Tag;
  ICellCollectionDelegate* const Delegate;

private:
  static void PerformAnimationToCell(CellView& cell, CellTransition transition);
  std::optional<std::vector<Cell>> _cells;
  Ref<CellCollectionView> _view;
};

}  // namespace Skelder
