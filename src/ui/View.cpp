/*
 * Places views in their tree: a canvas view gets a camera depth above its parent's, while a
 * regular view moves under the parent's object and shares its depth.
 */
#include "ui/View.h"

#include <stdexcept>

namespace Skelder {

void CanvasView::ValuesSet() {
  Awake();
  View::ValuesSet();
}
void CanvasView::Awake() {
  _canvas = &GetObject().GetOrAdd<Skelder::Canvas>();
  _canvas->FitToScreen();
}

void CanvasView::AddAsSubview(View* parentView) {
  _parentView = parentView;
  // A parent at 3 gives 4. Without a parent, the depth stays as it was.
  if (parentView) Camera().Depth = parentView->GetDepth() + 1;
}

void RegularView::AddAsSubview(View* parentView) {
  _parentView = parentView;
  GetObject().GetOrAdd<RectTransform>().MoveUnder(parentView ? &parentView->GetObject() : nullptr);
}

float RegularView::GetDepth() const {
  if (!_parentView) throw std::logic_error("RegularView cannot be a root view in the hierarchy.");
  return _parentView->GetDepth();
}

}  // namespace Skelder
