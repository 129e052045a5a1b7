#include "engine/SceneObject.h"

#include <algorithm>

#include "engine/World.h"

namespace Skelder {

SceneObject::~SceneObject() = default;

void SceneObject::SetTag(std::string tag) {
  if (tag == _tag) return;
  if (!_tag.empty()) std::erase(_world._byTag[_tag], this);
  _tag = std::move(tag);
  if (!_tag.empty()) _world._byTag[_tag].push_back(this);
}

void SceneObject::SetLayer(int layer) {
  if (layer == _layer) return;
  _layer = layer;
  Moved();  // the collision space must also learn of a new layer
}

// Place

void SceneObject::Moved() {
  if (_moved) return;
  _moved = true;
  _world._moved.push_back(this);
}

Vec3 SceneObject::ToWorld(Vec3 p) const {
  Vec3 scaled{p.x * _scale.x, p.y * _scale.y, p.z * _scale.z};
  Vec3 inParent = _position + _rotation * scaled;
  return _parent ? _parent->ToWorld(inParent) : inParent;
}

Vec3 SceneObject::ToLocal(Vec3 p) const {
  Vec3 inParent = _parent ? _parent->ToLocal(p) : p;
  Vec3 turned = _rotation.Inverse() * (inParent - _position);
  auto divide = [](float value, float by) { return by == 0 ? 0 : value / by; };
  return {divide(turned.x, _scale.x), divide(turned.y, _scale.y), divide(turned.z, _scale.z)};
}

Quat SceneObject::Rotation() const {
  return _parent ? _parent->Rotation() * _rotation : _rotation;
}
Vec3 SceneObject::Scale() const {
  if (!_parent) return _scale;
  Vec3 above = _parent->Scale();
  return {above.x * _scale.x, above.y * _scale.y, above.z * _scale.z};
}

void SceneObject::SetPosition(Vec3 position) {
  SetLocalPosition(_parent ? _parent->ToLocal(position) : position);
}
void SceneObject::SetRotation(Quat rotation) {
  SetLocalRotation(_parent ? _parent->Rotation().Inverse() * rotation : rotation);
}
void SceneObject::SetPlace(Vec3 position, Quat rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void SceneObject::SetLocalPosition(Vec3 position) {
  if (position == _position) return;
  _position = position;
  Moved();
}
void SceneObject::SetLocalRotation(Quat rotation) {
  if (rotation == _rotation) return;
  _rotation = rotation;
  Moved();
}
void SceneObject::SetLocalScale(Vec3 scale) {
  if (scale == _scale) return;
  _scale = scale;
  Moved();
}

// Hierarchy

bool SceneObject::IsChildOf(const SceneObject& other) const {
  for (const SceneObject* object = _parent; object; object = object->_parent)
    if (object == &other) return true;
  return false;
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
  if (parent == _parent || parent == this || (parent && parent->IsChildOf(*this))) return;
  Vec3 position = Position();
  Quat rotation = Rotation();
  Vec3 scale = Scale();

  std::erase(_parent ? _parent->_children : _scene->_roots, this);
  _parent = parent;
  (parent ? parent->_children : _scene->_roots).push_back(this);
  if (parent && parent->_scene != _scene) {
    auto move = [scene = parent->_scene](auto& self, SceneObject& object) -> void {
      object._scene = scene;
      for (SceneObject* child : object._children) self(self, *child);
    };
    move(move, *this);
  }
  if (keepWorldPlace) {
    SetPlace(position, rotation);
    Vec3 above = parent ? parent->Scale() : Vec3{1, 1, 1};
    auto divide = [](float value, float by) { return by == 0 ? 0 : value / by; };
    SetLocalScale({divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)});
  }
  Moved();
  RefreshActive();
}

int SceneObject::SiblingIndex() const {
  const auto& siblings = _parent ? _parent->_children : _scene->_roots;
  return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  auto& siblings = _parent ? _parent->_children : _scene->_roots;
  std::erase(siblings, this);
  index = std::clamp(index, 0, static_cast<int>(siblings.size()));
  siblings.insert(siblings.begin() + index, this);
}

SceneObject* SceneObject::Find(std::string_view path) {
  if (path.empty()) return this;
  size_t slash = path.find('/');
  std::string_view name = path.substr(0, slash);
  for (SceneObject* child : _children)
    if (child->Name == name)
      return slash == std::string_view::npos ? child : child->Find(path.substr(slash + 1));
  return nullptr;
}

// Life

void SceneObject::SetActive(bool active) {
  if (active == _active || _doomed) return;
  _active = active;
  RefreshActive();
}

void SceneObject::RefreshActive() {
  bool active = _active && (!_parent || _parent->_activeInHierarchy);
  if (active == _activeInHierarchy) return;
  _activeInHierarchy = active;
  Moved();
  // Components that are added meanwhile wake by themselves.
  auto components = _components;
  auto children = _children;
  for (Component* component : components) {
    if (!active || component->_awake || !component->IsAlive()) continue;
    component->_awake = true;
    Guarded([&] { component->Awake(); });
  }
  for (Component* component : components)
    if (component->IsAlive()) component->RefreshEnabled();
  for (SceneObject* child : children)
    if (child->IsAlive()) child->RefreshActive();
}

void SceneObject::Attach(std::unique_ptr<Component> component) {
  Component& added = *component.release();
  added._object = this;
  _components.push_back(&added);
  _found.clear();
  _world.Added(added);
  if (!_activeInHierarchy) return;
  added._awake = true;
  Guarded([&] { added.Awake(); });
  added.RefreshEnabled();
}

void Component::SetEnabled(bool enabled) {
  if (enabled == _enabled || _doomed) return;
  _enabled = enabled;
  RefreshEnabled();
}

void Component::RefreshEnabled() {
  bool live = _awake && _enabled && _object->_activeInHierarchy;
  if (live == _live) return;
  _live = live;
  if (live) {
    Guarded([&] { OnEnable(); });
    if (_started) {
      GetWorld().ChangePasses(*this, true);
    } else if (!_queuedToStart) {
      _queuedToStart = true;
      GetWorld()._toStart.push_back(Ref<Component>(this));
    }
  } else {
    GetWorld().ChangePasses(*this, false);
    Guarded([&] { OnDisable(); });
  }
}

RoutineHandle Component::StartRoutine(Routine routine) {
  return GetWorld().StartRoutine(std::move(routine), this);
}

}  // namespace Skelder
