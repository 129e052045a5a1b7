#pragma once

#include "engine/SceneObject.h"
#include "ui/ViewController.h"

namespace Skelder {

// Creates a cell or a small widget from its template as a child of `parent`. Throws ContentError if the
// template has no such component on its root.
template <class Cell>
Cell& CreateCell(TemplateLibrary& templates, const std::string& name, SceneObject& parent) {
  SceneObject& made = templates.Create("ui/" + name, &parent);
  if (auto* cell = made.Get<Cell>()) return *cell;
  made.GetWorld().Destroy(&made);
  ViewDetail::FailWithout({&templates, "ui/" + name}, TypeName<Cell>());
}

}  // namespace Skelder
