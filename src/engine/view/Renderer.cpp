#include "engine/view/Renderer.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

void Renderer::ValuesSet() {
  if (MaterialName.empty() || _material) return;
  if (Stage* stage = GetWorld().FindService<Stage>()) SetMaterial(stage->Materials.Get(MaterialName));
}

void Renderer::SetMaterial(MaterialRef material) {
  _material = std::move(material);
  _ownsMaterial = false;
}

Material& Renderer::OwnMaterial() {
  if (!_material) throw MissingObject(GetObject().Name + ": its renderer has no material");
  if (!_ownsMaterial) _material = _material->Copy();
  _ownsMaterial = true;
  return *_material;
}

Matrix4 Renderer::World() const {
  const SceneObject& object = GetObject();
  return Matrix4::Place(object.Position(), object.Rotation(), object.Scale());
}

std::pair<Vec3, float> Renderer::Ball() const {
  const Mesh* shape = Shape();
  if (!shape) return {GetObject().Position(), 0};
  const SceneObject& object = GetObject();
  Vec3 scale = object.Scale();
  float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
  return {object.ToWorld(shape->GetBounds().Center), shape->GetBounds().Radius() * largest};
}

void SpriteRenderer::ValuesSet() {
  if (MaterialName.empty()) MaterialName = "Sprite";
  Renderer::ValuesSet();
  Refresh();
}

void SpriteRenderer::Refresh() {
  SetColor(Color);
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage || Picture.empty()) return;
  if (!SharedMaterial()) SetMaterial(stage->Materials.Get("Sprite"));
  const TextureLibrary::Drawn& drawn = stage->Textures.Get(Picture);
  Own.SetTexture("_MainTex", drawn.Id);
  _quad = MakeQuad(Height * drawn.Size.x / drawn.Size.y, Height);
}

void MeshRenderer::ValuesSet() {
  Renderer::ValuesSet();
  if (Content || Primitive.empty()) return;
  if (Primitive == "Quad") {
    Content = MakeQuad(Size.x, Size.y);
  } else if (Primitive == "Plane") {
    Content = MakeGroundPlane(Size.x, Size.z);
  } else if (Primitive == "Box") {
    Content = MakeBox(Size);
  } else {
    throw ContentError(GetObject().Name + ": Primitive: expected Quad, Plane or Box, found \"" + Primitive +
                       "\"");
  }
}

}  // namespace Skelder
