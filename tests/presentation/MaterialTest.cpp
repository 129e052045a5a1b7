#include "presentation/Register.h"
#include "presentation/SetMaterialParam.h"
#include "presentation/ShaderConstants.h"
#include "view/StageFixture.h"

namespace Skelder {
namespace {

// An event in the content sets a value by its name. Other objects with the same material keep theirs.
TEST_F(StageTest, AnEventSetsTheMaterialOfItsOwnObject) {
  AddPresentationComponents(Registry);
  const char* ring = R"({"Name": "Ring", "MeshRenderer": {"Primitive": "Quad", "Material": "Plain"},
    "SetMaterialParam": {"ParamName": "_Radius"}})";
  SceneObject &changed = Show(ring), &other = Show(ring);
  JsonDocument value = JsonDocument::Parse("8", "test");
  (*Registry.FindAction("SetMaterialParam.SetFloat"))(changed, value.Root())();
  EXPECT_EQ(changed.Get<Renderer>()->OwnMaterial().Values.Float(ShaderConstants::Radius), 8);
  EXPECT_FALSE(other.Get<Renderer>()->SharedMaterial()->Values.Has(ShaderConstants::Radius));

  changed.Get<SetMaterialParam>()->SetFloatArray({1, 2, 3, 4, 5});
  const auto* list = changed.Get<Renderer>()->OwnMaterial().Values.Find(ShaderConstants::Radius);
  EXPECT_EQ(*list->List, (std::vector<Vec4>{{1, 2, 3, 4}, {5, 0, 0, 0}}));
  EXPECT_THROW((*Registry.FindAction("SetMaterialParam.SetFloat"))(Game.Create("Bare"), value.Root()),
               ContentError);
}

}  // namespace
}  // namespace Skelder
