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

// Circles and sprites have values of their own, which cover those of their material.
TEST_F(StageTest, WhatATemplateChangesIsSeenOnCirclesAndSprites) {
  AddPresentationComponents(Registry);
  Content.Texts["pictures/test.json"] = R"({"Dot": {"Layers": [{"Box": [0, 0, 9, 9], "Color": "#ffffff"}]}})";
  for (const std::string material : {"GroundMark", "Sprite"})
    Content.Texts["materials/" + material + ".json"] = R"({"Shader": "Plain"})";
  AddCamera().GetObject().SetPosition({0, 0, -5});
  for (const auto& [renderer, value] : std::map<std::string, std::string>{
           {R"("CircleRenderer": {})", "_FillColor"}, {R"("SpriteRenderer": {"Picture": "Dot"})", "_Color"}})
    for (
        const std::string change :
        {R"("SetMaterialParam": {"ParamName": "VALUE"}, "TimerVFX": {
              "Duration": 0.1, "OnTimeOver": {"Call": "SetMaterialParam.SetColor", "With": "#800000"}})",
         R"("KXEMain": {"Playing": true}, "KXERecolorMaterial": {"PropName": "VALUE", "Gradient": "#800000"})",
         R"("ScalarUniformAnimator": {"Properties": [{"PropertyName": "VALUE", "Curve": 0.5}]})"}) {
      std::string mark = R"({"Name": "Mark", )" + renderer + ", " + change + "}";
      mark.replace(mark.find("VALUE"), 5, value);
      SceneObject& object = Show(mark);
      Run(0.2);
      Shown.Render();
      const auto* seen = View.Find("Eye", "Mark");
      ASSERT_TRUE(seen) << mark;
      EXPECT_NEAR(seen->Value(value).x, 0.5f, 0.01f) << mark;
      Game.Destroy(&object);
    }
}

}  // namespace
}  // namespace Skelder
