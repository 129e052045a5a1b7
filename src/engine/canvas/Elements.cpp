#include "engine/canvas/Elements.h"

#include "engine/Json.h"

namespace Skelder {

std::vector<SceneObject*> Elements::Named(std::string_view name) const {
  std::vector<SceneObject*> found, level = {&_root}, next;
  while (!level.empty()) {
    next.clear();
    for (SceneObject* object : level) {
      for (SceneObject* child : object->Children()) {
        if (child->Name == name) found.push_back(child);
        next.push_back(child);
      }
    }
    std::swap(level, next);
  }
  return found;
}

void Elements::Miss(std::string_view name, std::string_view type) {
  if (!_missing.empty()) _missing += ", ";
  _missing += "\"" + std::string(name) + "\" (" + std::string(type) + ")";
}

void Elements::Finish(std::string_view component) const {
  if (!_missing.empty())
    throw ContentError(_root.Name + ": " + std::string(component) + " lacks elements below it: " + _missing);
}

void BoundComponent::BindElements() {
  Elements elements(GetObject());
  Bind(elements);
  elements.Finish(TypeName(typeid(*this)));
  Bound();
}

}  // namespace Skelder
