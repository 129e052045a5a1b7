#include "engine/view/Model.h"

#include <algorithm>

#include "engine/Template.h"
#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

ModelRef ModelLibrary::Get(const std::string& name) {
  ModelRef& model = _models[name];
  if (model) return model;
  const std::string path = "models/" + name, text = _content.Need(path + ".json");
  const auto packed = _content.Read(path + ".shapes");
  return model = MakeModel(LoadJson<ModelFile>(text, path + ".json"), name,
                           packed ? UnpackShapes(*packed, text, name) : ModelShapes());
}

void ModelRenderer::ValuesSet() {
  Renderer::ValuesSet();
  if (_model || ModelName.empty()) return;
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage) return;
  SetModel(stage->Models.Get(ModelName));
  for (const auto& [name, object] : Attached) {
    SceneObject* joint = Joint(name);
    if (!joint) throw ContentError("Attached: expected a joint of " + ModelName + ", found \"" + name + "\"");
    object->SetParent(joint, false);
  }
}

void ModelRenderer::SetModel(ModelRef model) {
  for (const Ref<SceneObject>& joint : _joints)
    if (joint) GetWorld().Destroy(joint.Get());
  _joints.clear();
  _model = std::move(model);
  if (!_model) return;
  for (size_t i = 0; i < _model->Joints.size(); i++) {
    int parent = _model->Parents[i];
    SceneObject& object = GetWorld().Create(
        _model->Joints[i].Name, parent < 0 ? &GetObject() : _joints[static_cast<size_t>(parent)].Get());
    object.SetLayer(GetObject().Layer());
    object.SetLocalPosition(_model->RestOf(i));
    _joints.push_back(&object);
  }
  _world.assign(_joints.size(), {});
  _places.assign(_joints.size(), {});
  _placedFrame.reset();
  if (!SharedMaterial()) {
    if (Stage* stage = GetWorld().FindService<Stage>()) SetMaterial(stage->Materials.Get(_model->Material));
  }
}

SceneObject* ModelRenderer::Joint(std::string_view name) const {
  int index = _model ? _model->JointIndex(name) : -1;
  return index < 0 ? nullptr : _joints[static_cast<size_t>(index)].Get();
}

void ModelRenderer::Prepare(const Camera& camera) {
  constexpr float TooSmallToTell = 1.f / 180;  // as a share of the picture's height
  _isFar = _model &&
           _model->Detail * GetObject().Scale().x < TooSmallToTell * camera.HeightAt(GetObject().Position());
  if (_placedFrame == GetWorld().Time.Frames) return;  // Another camera has already asked in this frame.
  _placedFrame = GetWorld().Time.Frames;
  Matrix4 root = Renderer::World();
  for (size_t i = 0; i < _joints.size(); i++) {
    const SceneObject* joint = _joints[i].Get();
    if (!joint) continue;
    const int parent = _model->Parents[i];
    const Matrix4& above = parent < 0 ? root : _world[static_cast<size_t>(parent)];
    _world[i] = above * Matrix4::Place(joint->LocalPosition(), joint->LocalRotation(), joint->LocalScale());
    _places[i] = _world[i];
    Vec3 rest = _model->Joints[i].At;
    for (auto& row : _places[i].At) row[3] -= row[0] * rest.x + row[1] * rest.y + row[2] * rest.z;
  }
}

std::pair<Vec3, float> ModelRenderer::Ball() const {
  if (!_model) return {GetObject().Position(), 0};
  const Bounds& bounds = _model->Shape->GetBounds();
  SceneObject* first = _joints.empty() ? nullptr : _joints[0].Get();
  Vec3 scale = GetObject().Scale();
  float radius = bounds.Radius() * std::max({scale.x, scale.y, scale.z});
  if (!first) return {GetObject().Position(), radius};
  if (_joints.size() == 1) return {first->ToWorld(bounds.Center - _model->Joints[0].At), radius};
  return {first->Position(), radius * 1.6f};  // The radius includes room for outstretched limbs.
}

}  // namespace Skelder
