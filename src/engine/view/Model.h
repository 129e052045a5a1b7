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

// Models are text, modelled like clay: simple shapes, each on a joint, that flow into one another. All
// positions are measured from the model's origin in its rest pose. The model looks along z, and x points to
// its right.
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
// A joint or shape with "Mirror" is written for the right side and exists twice. Its joints are named
// "Right..." and "Left...".
enum class ClayShape {
  Ball,  // Size: half of its width, height and depth
  Limb,  // from At to To; Size: the radii at both ends
  Box,   // Size: half of its width, height and depth; Round: the radius of its edges
  Ring,  // lies flat; Size: its radius and thickness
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
  Cut,    // removes its shape from the shapes before it
  Paint,  // only colours the shapes before it
  Apart   // keeps a sharp edge, as eyes, claws and buckles do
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
  Vec3 Turn;  // in degrees
  float Round = 0.02f;
  float Blend = 0.06f;  // how far the shape flows into its neighbours; for Paint, how soft its edge is
  std::string Color;
  float Gloss = 0.1f;  // from 0 for felt to 1 for a wet eye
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
  float Detail = 0.04f;  // the size of its triangles; parts must be thicker
  float ClipScale =
      1;  // scales the movements of clips, for a model that is smaller than the one they were made for
  std::string Material = "Character";
  static constexpr auto Fields =
      FieldList(Field("Colors", &ModelFile::Colors), Field("Joints", &ModelFile::Joints),
                Field("Shapes", &ModelFile::Shapes), Field("Detail", &ModelFile::Detail),
                Field("ClipScale", &ModelFile::ClipScale), Field("Material", &ModelFile::Material));
};

struct Model : ModelShapes {
  std::string Name;
  std::vector<ModelJoint> Joints;  // parents before their children
  std::vector<int> Parents;        // an index for each joint, -1 for a root
  float Detail = 0;                // the size of the triangles in Shape
  std::string Material;
  float ClipScale = 1;
  int JointIndex(std::string_view name) const;  // -1 if there is no such joint
  Vec3 RestOf(size_t joint) const;              // the joint's position at rest, measured from its parent
};
using ModelRef = std::shared_ptr<const Model>;

// Sculpts the shapes unless they are given. Throws ContentError when joints or colours don't fit together.
ModelRef MakeModel(const ModelFile& file, const std::string& name, ModelShapes shapes = {});

// Loads "models/<name>.json" when it is first asked for.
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
  std::string ModelName;  // set by templates
  // Objects of the template that move with a joint, by its name: {"Head": "Hat", "Tail": "Flame"}. They are
  // placed relative to it.
  std::map<std::string, Ref<SceneObject>> Attached;
  static constexpr auto Fields = FieldListWith(Renderer::Fields, Field("Model", &ModelRenderer::ModelName),
                                               Field("Attached", &ModelRenderer::Attached));

  void SetModel(ModelRef model);
  const ModelRef& GetModel() const { return _model; }
  // Null if the model has no such joint.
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
  std::vector<Matrix4> _world;           // the joints' places in the world
  std::vector<Matrix4> _places;          // the same, relative to the joints' rest pose
  std::optional<uint64_t> _placedFrame;  // the frame in which the joints' places were computed
  bool _isFar = false;                   // seen from the camera that draws at the moment
};

// Draws the model of another renderer once more, coarsely and with its own material. Shows an animal through
// walls.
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
