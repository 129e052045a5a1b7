#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Json.h"
#include "engine/view/ModelShapes.h"
#include "engine/view/Renderer.h"

namespace Skelder {

class IContent;

// Models are text, modelled like clay: simple shapes, each on a joint, that flow into one another. All places
// are measured from the model's origin in its rest pose, x to its right as it looks along z.
//
//   {
//     "Colors": {"Fur": "#f28c38", "Nose": "#3a2a2a"},
//     "Joints": [{"Name": "Hips", "At": [0, 0.5, 0]}, {"Name": "Leg", "Parent": "Hips", "At": [0.2, 0.4, 0],
//                 "Mirror": true}],
//     "Shapes": [
//       {"Joint": "Hips", "Shape": "Ball", "At": [0, 0.6, 0], "Size": [0.4, 0.5, 0.35], "Color": "Fur"},
//       {"Joint": "Leg", "Shape": "Limb", "At": [0.2, 0.4, 0], "To": [0.2, 0.05, 0], "Size": [0.12, 0.1],
//        "Color": "Fur", "Mirror": true}
//     ]
//   }
//
// A part with "Mirror" is written for the right side and exists twice; its joints are named "Right..." and
// "Left...".
enum class ClayShape {
  Ball,  // Size: half of its width, height and depth
  Limb,  // from At to To; Size: the radius at either end
  Box,   // Size: half of its width, height and depth; Round: the radius of its edges
  Ring,  // lies flat; Size: its radius and its thickness
  Drum   // stands upright; Size: its radius and half its height; Round: the radius of its edges
};
constexpr auto EnumTable(ClayShape) {
  return EnumNames<ClayShape>({{"Ball", ClayShape::Ball},
                               {"Limb", ClayShape::Limb},
                               {"Box", ClayShape::Box},
                               {"Ring", ClayShape::Ring},
                               {"Drum", ClayShape::Drum}});
}

enum class ClayUse {
  Add,
  Cut,    // takes away from what stands before it
  Paint,  // only colours what stands before it
  Apart   // keeps its own edge: eyes, claws, buckles
};
constexpr auto EnumTable(ClayUse) {
  return EnumNames<ClayUse>(
      {{"Add", ClayUse::Add}, {"Cut", ClayUse::Cut}, {"Paint", ClayUse::Paint}, {"Apart", ClayUse::Apart}});
}

struct ClayPiece {
  std::string Joint;
  ClayShape Shape = ClayShape::Ball;
  ClayUse Use = ClayUse::Add;
  Vec3 At, To;
  std::vector<float> Size;
  Vec3 Turn;  // degrees
  float Round = 0.02f;
  float Blend = 0.06f;  // how far it flows into its neighbours; of paint, how soft its edge is
  std::string Color;
  float Gloss = 0.1f;  // 0 is felt, 1 is a wet eye
  bool Mirror = false;
  static constexpr auto Fields = FieldList(
      Field("Joint", &ClayPiece::Joint), Field("Shape", &ClayPiece::Shape), Field("Use", &ClayPiece::Use),
      Field("At", &ClayPiece::At), Field("To", &ClayPiece::To), Field("Size", &ClayPiece::Size),
      Field("Turn", &ClayPiece::Turn), Field("Round", &ClayPiece::Round), Field("Blend", &ClayPiece::Blend),
      Field("Color", &ClayPiece::Color), Field("Gloss", &ClayPiece::Gloss),
      Field("Mirror", &ClayPiece::Mirror));
};

struct ModelJoint {
  std::string Name;
  std::string Parent;
  Vec3 At;
  bool Mirror = false;
  static constexpr auto Fields =
      FieldList(Field("Name", &ModelJoint::Name), Field("Parent", &ModelJoint::Parent),
                Field("At", &ModelJoint::At), Field("Mirror", &ModelJoint::Mirror));
};

struct ModelFile {
  std::map<std::string, Color> Colors;
  std::vector<ModelJoint> Joints;
  std::vector<ClayPiece> Shapes;
  float Detail = 0.04f;  // the size of its triangles
  float ClipScale =
      1;  // of the distances in clips, for a model that is smaller than those they were made for
  std::string Material = "Character";
  static constexpr auto Fields =
      FieldList(Field("Colors", &ModelFile::Colors), Field("Joints", &ModelFile::Joints),
                Field("Shapes", &ModelFile::Shapes), Field("Detail", &ModelFile::Detail),
                Field("ClipScale", &ModelFile::ClipScale), Field("Material", &ModelFile::Material));
};

struct Model : ModelShapes {
  std::string Name;
  std::vector<ModelJoint> Joints;  // parents first
  std::vector<int> Parents;        // by index, -1 for a root
  float Detail = 0;                // the size of the triangles in Shape
  std::string Material;
  float ClipScale = 1;
  int JointIndex(std::string_view name) const;  // -1 when there is none
  Vec3 RestOf(size_t joint) const;              // where it stands at rest, from its parent
};
using ModelRef = std::shared_ptr<const Model>;

// Sculpts the shapes unless they are given. Throws ContentError when joints or colours don't fit together.
ModelRef MakeModel(const ModelFile& file, const std::string& name, ModelShapes shapes = {});

// "models/<name>.json", made when first asked for.
class ModelLibrary {
public:
  explicit ModelLibrary(IContent& content) : _content(content) {}
  ModelRef Get(const std::string& name);

private:
  IContent& _content;
  std::map<std::string, ModelRef> _models;
};

// Shows a model. Its joints become objects below this one, which clips and code move.
class ModelRenderer final : public Renderer {
public:
  std::string ModelName;  // for templates
  static constexpr auto Fields = FieldListWith(Renderer::Fields, Field("Model", &ModelRenderer::ModelName));

  void SetModel(ModelRef model);
  const ModelRef& GetModel() const { return _model; }
  // Null when the model has no such joint.
  SceneObject* Joint(std::string_view name) const;
  const std::vector<Ref<SceneObject>>& JointObjects() const { return _joints; }

  const Mesh* Shape() const override {
    return !_model ? nullptr : _isFar ? _model->FarShape.get() : _model->Shape.get();
  }
  const Mesh* ShadowShape() const override { return _model ? _model->FarShape.get() : nullptr; }
  void Prepare(const Camera& camera) override;
  std::span<const Matrix4> Joints() const override { return _places; }
  std::pair<Vec3, float> Ball() const override;

protected:
  void ValuesSet() override;

private:
  ModelRef _model;
  std::vector<Ref<SceneObject>> _joints;
  std::vector<Matrix4> _world;           // of the joints
  std::vector<Matrix4> _places;          // the same, from their rest
  std::optional<uint64_t> _placedFrame;  // in which they were measured
  bool _isFar = false;                   // for the camera that draws
};

// Shows the model of another renderer once more, coarsely and with a surface of its own: what is to be seen
// of it through walls.
class ModelEcho final : public Renderer {
public:
  ModelEcho() { CastsShadow = false; }
  Ref<ModelRenderer> Original;

  const Mesh* Shape() const override { return Original ? Original->ShadowShape() : nullptr; }
  void Prepare(const Camera& camera) override {
    if (Original) Original->Prepare(camera);
  }
  std::span<const Matrix4> Joints() const override {
    return Original ? Original->Joints() : std::span<const Matrix4>();
  }
  std::pair<Vec3, float> Ball() const override { return Original ? Original->Ball() : Renderer::Ball(); }
};

}  // namespace Skelder
