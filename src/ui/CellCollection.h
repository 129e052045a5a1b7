#pragma once

#include "engine/Signal.h"
#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "ui/ScreenSettings.h"

// Lists and grids of the menus. A controller holds the entries, and a grid holds the views that were created
// for them. The layout group on the grid's content places the views in order.
namespace Skelder {

struct Cell {
  int32_t Index = 0;  // set by the controller
  std::string ItemId;
};
struct CellContext {
  int32_t Index = 0;
  std::string ItemId;
};

enum class CellTransition : int32_t { None = 0, Scale = 1, FadeIn = 2, Translate = 3 };

// The base class of all items in lists and grids.
class CellView : public BoundComponent {
public:
  int32_t Index = 0;
  bool ShouldBlockClick = false;  // the cell ignores taps
  Signal<const Cell&> UpdatedByIndex;

  // Must be called once for each cell.
  void SetupInput(int32_t index, std::function<void(CellView&)> clickCallback);
  void OnClick();
  // Shrinks the cell for a moment. If it is still shrinking, it starts again from its normal size.
  void AnimPunchScale(float magnitude);
  void UpdateByIndex(const Cell& cell) { UpdatedByIndex(cell); }

  // Lets the cell appear. Each cell starts `delayFactor` seconds after the one before it.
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
  Tween _scaleTween;  // the cell's appearance, or its reaction to a tap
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
  // The parent of the cells' views.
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

  // Replaces all cells. They are only animated the first time.
  void Reset(std::vector<Cell> cells, const Factory& makeCell, CellTransition transition);
  void SetCells(std::vector<Cell> cells);
  // Empty before the first Reset.
  const std::optional<std::vector<Cell>>& AllCells() const { return _cells; }

  const int32_t Tag;
  ICellCollectionDelegate* const Delegate;

private:
  static void PerformAnimationToCell(CellView& cell, CellTransition transition);
  std::optional<std::vector<Cell>> _cells;
  Ref<CellCollectionView> _view;
};

}  // namespace Skelder
