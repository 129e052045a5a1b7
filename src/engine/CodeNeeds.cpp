#include "engine/CodeNeeds.h"

#include "engine/Json.h"

namespace Skelder {

std::vector<NeededComponent>& NeededComponent::All() {
  static std::vector<NeededComponent> all;
  return all;
}

namespace {
std::vector<const NeededTemplate*>& Templates() {
  static std::vector<const NeededTemplate*> all;
  return all;
}
}  // namespace

NeededTemplate::NeededTemplate(std::string name, std::string_view root, bool (*hasRoot)(const SceneObject&))
    : Name(std::move(name)), _root(root), _hasRoot(hasRoot) {
  Templates().push_back(this);
}

const std::vector<const NeededTemplate*>& NeededTemplate::All() {
  return Templates();
}

bool NeededTemplate::IsAbout(std::string_view path) const {
  const std::string own = "objects/" + Name;
  return own.ends_with('/') ? path.starts_with(own) : path == own + ".json";
}

void NeededTemplate::Check(const SceneObject& root, const std::string& path) const {
  if (!_hasRoot(root)) throw ContentError(path + ": expected a " + std::string(_root) + " on its root");
}

SceneObject& CreateObject(TemplateLibrary& templates, const NeededTemplate& needed, SceneObject* parent,
                          const std::string& name) {
  const std::string whole = needed.Name + name;
  return templates.Create(whole, parent,
                          [&](SceneObject& root) { needed.Check(root, "objects/" + whole + ".json"); });
}

}  // namespace Skelder
