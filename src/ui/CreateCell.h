#pragma once

#include "engine/SceneObject.h"
#include "ui/ViewController.h"

namespace Skelder {

// Makes a cell or small widget from its template, below an element that holds it. Throws ContentError when
// the template has no such component on its root.
template <class Cell>
Cell& CreateCell(TemplateLibrary& templates, const std::string& name, SceneObject& parent) {
  SceneObject& made = templates.Create("ui/" + name, &parent);
  if (auto* cell = made.Get<Cell>()) return *cell;
  made.GetWorld().Destroy(&made);
  ViewDetail::FailWithout({&templates, "ui/" + name}, TypeName<Cell>());
}

}  // namespace Skelder
