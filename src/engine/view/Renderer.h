#pragma once

#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/view/Material.h"
#include "engine/view/Mesh.h"
#include "engine/view/PictureBackend.h"

namespace Skelder {

class Camera;

// A part of an object that cameras see. Switched off with SetEnabled, like every component.
class Renderer : public Component {
public:
  // Its surface: one that others share, until it is asked for its own.
  const MaterialRef& SharedMaterial() const { return _material; }
  void SetMaterial(MaterialRef material);
  // A copy that only this renderer shows, made by the first call. Throws MissingObject without a material.
  Material& OwnMaterial();

  // Values that only this renderer shows, laid over its material's.
  ShaderValues Own;
  bool CastsShadow = true;
  int SortingOrder = 0;      // within a material's queue, higher ones lie above
  std::string SortingLayer;  // a group by which code tells an object's renderers apart
  std::string MaterialName;  // for templates
  static constexpr auto Fields =
      FieldList(Field("Material", &Renderer::MaterialName), Field("CastsShadow", &Renderer::CastsShadow),
                Field("Values", &Renderer::Own), Field("SortingLayer", &Renderer::SortingLayer),
                Field("SortingOrder", &Renderer::SortingOrder));

  // The stage calls these. A shape that turns towards the camera is made in Prepare.
  virtual void Prepare(const Camera&) {}
  virtual const Mesh* Shape() const = 0;
  virtual const Mesh* ShadowShape() const { return Shape(); }
  virtual Matrix4 World() const;
  virtual std::span<const Matrix4> Joints() const { return {}; }
  // A ball in the world that holds all of it.
  virtual std::pair<Vec3, float> Ball() const;

protected:
  void ValuesSet() override;

private:
  MaterialRef _material;
  bool _ownsMaterial = false;
};

class MeshRenderer final : public Renderer {
public:
  MeshRef Content;
  // For templates: "Quad", "Plane" or "Box", of this size.
  std::string Primitive;
  Vec3 Size{1, 1, 1};
  static constexpr auto Fields = FieldListWith(Renderer::Fields, Field("Primitive", &MeshRenderer::Primitive),
                                               Field("Size", &MeshRenderer::Size));

  const Mesh* Shape() const override { return Content.get(); }

protected:
  void ValuesSet() override;
};

// A picture of the content that stands in the world, or lies in it when its object does.
class SpriteRenderer final : public Renderer {
public:
  SpriteRenderer() { CastsShadow = false; }
  std::string Picture;
  float Height = 1;
  Skelder::Color Color;
  static constexpr auto Fields =
      FieldListWith(Renderer::Fields, Field("Picture", &SpriteRenderer::Picture),
                    Field("Height", &SpriteRenderer::Height), Field("Color", &SpriteRenderer::Color));

  // Shows what the fields above say now.
  void Refresh();
  const Mesh* Shape() const override { return _quad.get(); }
  void Prepare(const Camera&) override { Own.Set("_Color", Color); }

protected:
  void ValuesSet() override;

private:
  MeshRef _quad;
};

}  // namespace Skelder
