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
  std::string name = typeid(*this).name();
  // "N7Skelder8ShopViewE" and the like: the last of the names in it
  size_t at = name.find_last_of("0123456789");
  elements.Finish(at == std::string::npos ? name : name.substr(at + 1, name.size() - at - 2));
  Bound();
}

}  // namespace Skelder
