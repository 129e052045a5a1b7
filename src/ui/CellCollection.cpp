/*
 * Keeps a list of entries and the views made for them in step, and animates views when they appear
 * or are tapped. The controller numbers the entries, clears the old views, has the factory make a
 * view for each entry and hands the finished set to the collection view before it tells the
 * delegate. An entry's number also sets its view's delay, so the views appear one after another.
 * In a cell, the appearance by scale and the reaction to a tap share one tween and one remembered
 * normal size.
 */
#include "ui/CellCollection.h"

#include <stdexcept>

#include "engine/CodeNeeds.h"
#include "engine/canvas/Canvas.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/UITween.h"

namespace Skelder {

namespace {
// While a cell appears or reacts to a tap, its press animation can't know the normal size.
void PressFromThisSize(SceneObject& cell) {
  if (auto* press = cell.Get<UITween_Button>()) press->NewRestTransform();
}
}  // namespace

const Needs<CellView, RectTransform> needs;

void CellView::SetupInput(int32_t index, std::function<void(CellView&)> clickCallback) {
  _clickCallback = std::move(clickCallback);
  Index = index;
  // Not at the tap, when a press animation may have made the cell smaller.
  _initialLocalScale = GetObject().LocalScale();
  _inputListener = &GetObject().Add<InputListener>();
  _inputListener->ClickCallback = [this] { OnClick(); };
}

void CellView::OnClick() {
  if (ShouldBlockClick || !_inputListener) return;
  SoundsManager::Play(SoundType::ButtonCommon, GetObject());
  Ref<CellView> self = this;
  // Calls a copy, so the function and what it captures stay alive even if the callback destroys
  // this cell.
  if (auto callback = _clickCallback) callback(*this);
  if (self) AnimPunchScale(1);  // the tap may have closed the screen and destroyed this cell
}

void CellView::AnimPunchScale(float magnitude) {
  // A size of zero means that neither SetupInput nor ScaleIn has recorded one yet.
  if (_initialLocalScale == Vec3{}) _initialLocalScale = GetObject().LocalScale();
  _scaleTween.Kill();
  GetObject().SetLocalScale(_initialLocalScale);
  _scaleTween = PunchScale(GetObject(), Vec3{-1, -1, -1} * (magnitude / 15), 0.3, 10, 1);
  _scaleTween.SetEase(Ease::InOutElastic).OnComplete([this] { PressFromThisSize(GetObject()); });
}

void CellView::ScaleIn(float duration, float delayFactor, float scaleFactor) {
  // Set the size now: a tap during the animation must not take the present size for the normal one.
  _initialLocalScale = {1, 1, 1};
  GetObject().SetLocalScale(_initialLocalScale * scaleFactor);
  _scaleTween = ScaleTo(GetObject(), _initialLocalScale, duration)
                    .SetEase(Ease::OutBack)
                    .SetDelay(delayFactor * static_cast<float>(Index))
                    .OnComplete([this] { PressFromThisSize(GetObject()); });
  // The fade has its own times, whatever the caller passes. With another `delayFactor` than 0.04,
  // it would no longer start together with the scaling.
  FadeIn(0.6f, 0.3f, 0.04f);
}

void CellView::FadeIn(float initialAlpha, float duration, float delayFactor) {
  auto* group = Get<AlphaGroup>();
  if (!group) return;
  // Set at once, because the tween may wait: with a factor of 0.04, the cell with index 5 waits
  // 0.2 seconds and would be fully visible until then.
  group->Alpha = initialAlpha;
  TweenValue<float>(GetObject(), initialAlpha, 1, duration,
                    [group = Ref(group)](float alpha) {
                      if (group) group->Alpha = alpha;
                    })
      .SetEase(Ease::OutBack)
      .SetDelay(delayFactor * static_cast<float>(Index));
}

void CellView::TranslateX(float duration, float delayFactor, int32_t translation) {
  // The layout sets the cell's position in each frame, so move the cell relative to that.
  auto& element = GetObject().GetOrAdd<LayoutElement>();
  // A translation of 100 starts the cell at an offset of -100. OutBack carries it slightly past 0
  // before it settles.
  auto shift = static_cast<float>(-translation);
  element.Offset = {shift, 0};
  TweenValue<float>(GetObject(), shift, 0, duration,
                    [element = Ref(&element)](float x) {
                      if (element) element->Offset = {x, 0};
                    })
      .SetEase(Ease::OutBack)
      .SetDelay(delayFactor * static_cast<float>(Index));
  FadeIn(0.6f, 0.3f, 0.04f);
}

// Only changes the parent. The cell isn't counted or found through the collection until
// ResetCellViews receives it.
void CellGrid::AddToGrid(SceneObject& cell) {
  if (auto* rect = cell.Get<RectTransform>()) {
    rect->MoveUnder(_content.Get());
  } else {
    cell.SetParent(_content.Get(), false);
  }
}
void CellGrid::ClearCellViews() {
  if (_content) DestroyAllChildren(*_content);
}

// Overwrites each Index with the position in the list. Called on its own, it leaves the views as
// they are and doesn't tell the delegate, but a later Reset then no longer counts as the first and
// shows no animation.
void CellCollectionController::SetCells(std::vector<Cell> cells) {
  _cells = std::move(cells);
  int32_t index = 0;
  for (Cell& cell : *_cells) cell.Index = index++;
}

void CellCollectionController::Reset(std::vector<Cell> cells, const Factory& makeCell,
                                     CellTransition transition) {
  // Must be read before SetCells fills `_cells`. An empty first list counts too, so the entries of
  // the next Reset appear without animation.
  bool isFirst = !_cells;
  SetCells(std::move(cells));
  // Clear before the factory runs: new views placed under the same content would otherwise be
  // destroyed with the old ones.
  _view->ClearCellViews();
  CellCollectionView::CellViews views;
  for (const Cell& cell : *_cells) {
    CellView& view = makeCell({cell.Index, cell.ItemId});
    view.Index = cell.Index;
    PerformAnimationToCell(view, isFirst ? transition : CellTransition::None);
    views.push_back(&view);
  }
  _view->ResetCellViews(std::move(views));
  if (Delegate) Delegate->OnCellsUpdated(Tag);
}

void CellCollectionController::PerformAnimationToCell(CellView& cell, CellTransition transition) {
  switch (transition) {
    case CellTransition::None:
      return;
    case CellTransition::Scale:
      return cell.ScaleIn(0.3f, 0.04f, 0.9f);
    case CellTransition::FadeIn:
      return cell.FadeIn(0.6f, 0.3f, 0.04f);
    case CellTransition::Translate:
      return cell.TranslateX(0.3f, 0.04f, 100);
  }
  // Reached only by a number outside the enumeration, such as one made by a cast.
  throw std::out_of_range("cellTransitionType");
}

}  // namespace Skelder
