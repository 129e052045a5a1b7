#include <array>
#include <gtest/gtest.h>
#include <optional>

#include "Paths.h"
#include "engine/Bundle.h"
#include "engine/World.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "support/NewFolder.h"
#include "view/Display.h"
#include "view/Png.h"

namespace Skelder {
namespace {

// Draws with the game's own shaders in a real window.
struct PictureTest : testing::Test {
  struct Files final : IContent {
    Bundle Below{{SKELDER_SOURCE_DIR "/content"}};
    std::optional<std::string> Read(const std::string& path) override {
      // The upper half is red, and the lower half blue.
      if (path == "pictures/test.json")
        return R"({"Flag": {"Layers": [{"Box": [0, 0, 100, 50], "Color": "#ff0000"}, {"Box": [0, 50, 100, 50], "Color": "#0000ff"}]}})";
      return Below.Read(path);
    }
    std::vector<std::string> List(const std::string& folder) override {
      return folder == "pictures" ? std::vector<std::string>{"test.json"} : Below.List(folder);
    }
  };

  void SetUp() override {
    ASSERT_TRUE(NeedDisplay());
    View = OpenView({.Width = 200, .Height = 100});
    Game.emplace();
    Shown = &Game->AddService<Stage>(*Game, *View, Content);
    Eye = &AddCamera({0, 0, -5});
  }
  // Adds a camera that sees 4 by 2 units.
  Camera& AddCamera(Vec3 place) {
    SceneObject& eye = Game->Create("Eye");
    eye.SetPosition(place);
    auto& camera = eye.Add<Camera>();
    camera.OrthographicSize = 1;
    camera.Background = {0, 0.5f, 0, 1};
    return camera;
  }
  SpriteRenderer& AddFlag(Vec3 place) {
    SceneObject& object = Game->Create("Flag");
    object.SetPosition(place);
    auto& flag = object.Add<SpriteRenderer>();
    flag.Picture = "Flag";
    flag.Refresh();
    return flag;
  }
  Png Draw() {
    Game->Frame(1.0 / 60);
    const std::string path = NewFolder("picture") + "/picture.png";
    View->SavePicture(path);
    Shown->Render();
    return Png::Load(path);
  }

  Files Content;
  std::unique_ptr<IView> View;
  std::optional<World> Game;
  Stage* Shown = nullptr;
  Camera* Eye = nullptr;
};

constexpr std::array Red{255, 0, 0}, Blue{0, 0, 255}, Green{0, 128, 0};

TEST_F(PictureTest, PicturesStandUprightAlsoInTextures) {
  AddFlag({-1, 0, 0});
  // Another camera draws its own flag into a texture, which hangs to the right.
  Camera& other = AddCamera({100, 0, -5});
  other.Target = Shown->MakeTexture({64, 64});
  other.Depth = -1;
  other.OrthographicSize = 0.5f;
  AddFlag({100, 0, 0});
  AddFlag({1, 0, 0}).Own.SetTexture("_MainTex", other.Target->Id);
  Png shown = Draw();
  for (int x : {50, 150}) {
    EXPECT_EQ(shown.At(x, 35), Red) << x;
    EXPECT_EQ(shown.At(x, 65), Blue) << x;
  }
  EXPECT_EQ(shown.At(100, 50), Green);
}

TEST_F(PictureTest, ModelsFollowTheirJointsAndParticlesLieOverThem) {
  SceneObject& fox = Game->Create("Fox");
  fox.SetPlace({0, -0.8f, 0}, Quat::Yaw(180));
  auto& model = fox.Add<ModelRenderer>();
  model.SetModel(Shown->Models.Get("Fox"));
  Png standing = Draw();
  EXPECT_NE(standing.At(100, 40), Green);
  model.Joint("Hips")->SetPosition({1.4f, -0.4f, 0});
  Png moved = Draw();
  EXPECT_EQ(moved.At(100, 40), Green);
  EXPECT_NE(moved.At(170, 40), Green);

  SceneObject& smoke = Game->Create("Smoke");
  smoke.SetPosition({1.4f, 0, -1});
  auto& puff = smoke.Add<ParticleSystem>();
  puff.SetMaterial(Shown->Materials.Make("Effect"));
  puff.Emitter.Kind = EmitterKind::Point;
  puff.StartSpeed = 0;
  puff.StartColor = Color{0, 0, 1, 1};
  puff.Bursts = {{0, 1}};
  EXPECT_EQ(Draw().At(170, 50), Blue);
}

}  // namespace
}  // namespace Skelder
