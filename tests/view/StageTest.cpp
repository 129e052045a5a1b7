#include "view/StageFixture.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

std::string Box(const std::string& name, float x, float z, const std::string& more = "") {
  return R"({"Name": ")" + name + R"(", "Position": [)" + std::to_string(x) + ", 0, " + std::to_string(z) +
         R"(], "MeshRenderer": {"Primitive": "Box", "Material": "Plain")" + more + "}}";
}

TEST_F(StageTest, ACameraSeesWhatIsBeforeItSolidNearestFirstAndClearFarthestFirst) {
  AddCamera();
  Show(Box("Far", 0, 20));
  Show(Box("Near", 0, 5));
  Show(Box("Behind", 0, -5));
  Show(Box("Beside", 30, 5));
  Show(Box("NearGlass", 0, 6)).Get<Renderer>()->SetMaterial(Shown.Materials.Get("Glass"));
  Show(Box("FarGlass", 0, 19)).Get<Renderer>()->SetMaterial(Shown.Materials.Get("Glass"));
  Show(Box("Off", 0, 7)).Get<Renderer>()->SetEnabled(false);
  Show(Box("Hidden", 0, 7)).SetActive(false);
  EXPECT_THAT(Seen("Eye"), ElementsAre("Near", "Far", "FarGlass", "NearGlass"));
}

TEST_F(StageTest, CamerasDrawIntoTexturesByTheirDepthAndOnlyTheirLayers) {
  Camera& mirror = AddCamera("Mirror");
  mirror.Target = Shown.MakeTexture({64, 32});
  mirror.CullingMask = 1u << 3;
  mirror.Depth = -1;
  AddCamera();
  Show(Box("Tree", 0, 5));
  Show(Box("Water", 0, 6)).SetLayer(3);
  EXPECT_THAT(Seen("Eye"), ElementsAre("Tree", "Water"));
  EXPECT_THAT(Seen("Mirror"), ElementsAre("Water"));
  EXPECT_FLOAT_EQ(mirror.Aspect(), 2);

  int targets = View.Targets;
  mirror.Target = nullptr;
  EXPECT_EQ(View.Targets, targets - 1);
}

TEST_F(StageTest, ShadowsAreOfTheSunAndKeepTheirTextureBesideACameraWithoutThem) {
  AddCamera();
  AddCamera("Portrait").ShowsShadows = false;
  Show(Box("Tree", 0, 5));
  Show(Box("Cloud", 0, 6, R"(, "CastsShadow": false)"));
  Show(Box("Ghost", 0, 7)).Get<Renderer>()->Own.Set("_Transparency", 0.f);
  EXPECT_THAT(Seen("Shadow"), ElementsAre("Tree"));
  auto newTexture = [&] { return Shown.MakeTexture({1, 1})->Id; };
  TextureId before = newTexture();
  Shown.Render();
  EXPECT_EQ(newTexture(), before + 1);

  Game.Create("Sun").Add<Light>().CastsShadows = false;
  View.Shots.clear();
  EXPECT_THAT(Seen("Shadow"), ElementsAre());
}

TEST_F(StageTest, ShadowsFallAwayFromTheLightThatTheSceneSets) {
  AddCamera();
  Show(Box("Kite", 20, 5)).SetPosition({20, 10, 5});
  EXPECT_THAT(Seen("Shadow"), ElementsAre());
  Shown.Globals.Set("_lightDirection", Vec3{0.9f, 0.43f, 0});
  EXPECT_THAT(Seen("Shadow"), ElementsAre("Kite")) << "its shadow falls into the picture";
}

TEST_F(StageTest, TexturesOfClosedScreensAreUsedAgainAndOnlyAFewAreKept) {
  const int before = View.Targets;
  RenderTextureRef menu = Shown.ReuseTexture({4, 4});
  const TextureId id = menu->Id;
  EXPECT_NE(Shown.ReuseTexture({4, 4})->Id, id) << "the menu still shows it";
  menu = nullptr;
  EXPECT_EQ(Shown.ReuseTexture({4, 4})->Id, id);
  for (int side = 5; side < 20; side++) Shown.ReuseTexture({side, side});
  EXPECT_LE(View.Targets - before, 2);
}

// Names and pointers above players use the pixels of the window.
TEST_F(StageTest, ASmallerPictureIsStretchedOverTheWindowAndMovesNothingInIt) {
  Camera& camera = AddCamera();
  Show(Box("Tree", 1, 5));
  const Vec3 before = camera.WorldToScreen({1, 0, 5});
  Shown.Quality = {.Scale = 0.5f, .Samples = 1};
  EXPECT_THAT(Seen("Eye"), ElementsAre("Tree"));
  EXPECT_THAT(Seen("Window"), ElementsAre("Window"));
  EXPECT_EQ(camera.WorldToScreen({1, 0, 5}), before);
  View.Shots.clear();
  Shown.Quality.Scale = 1;
  EXPECT_THAT(Seen("Window"), ElementsAre()) << "it is drawn there at once";
}

TEST_F(StageTest, PointsGoToTheScreenAndBack) {
  Camera& camera = AddCamera();
  camera.GetObject().SetPlace({3, 12, -4}, Quat::Euler({50, 20, 0}));
  for (ScreenArea area : {ScreenArea{0, 0, 1, 1}, ScreenArea{0.5f, 0.25f, 0.5f, 0.5f}}) {
    camera.Area = area;
    Vec3 point{5, 1, 6}, screen = camera.WorldToScreen(point), back = camera.ScreenToWorld(screen);
    EXPECT_LT(Distance(point, back), 0.01f);
    WorldRay ray = camera.ScreenToRay({screen.x, screen.y});
    EXPECT_LT(Cross(ray.Direction, (point - ray.Origin).Normalized()).Length(), 0.001f);
    Vec3 middle = camera.WorldToScreen(camera.GetObject().Position() + camera.GetObject().Forward() * 9);
    EXPECT_NEAR(middle.x, 1280 * (area.X + area.Width / 2), 0.1f);
    EXPECT_NEAR(middle.y, 720 * (area.Y + area.Height / 2), 0.1f);
  }
}

// A value of the renderer replaces that of its material, and this one replaces that of the shader.
TEST_F(StageTest, ValuesLieOverEachOther) {
  AddCamera();
  SceneObject& first = Show(Box("First", -1, 5));
  SceneObject& second = Show(Box("Second", 1, 5, R"(, "Values": {"_Width": 7})"));
  Seen("Eye");
  EXPECT_EQ(View.Find("Eye", "First")->Value("_Radius").x, 3);
  EXPECT_EQ(View.Find("Eye", "First")->Value("_Width").x, 6);
  EXPECT_EQ(View.Find("Eye", "Second")->Value("_Width").x, 7);

  first.Get<Renderer>()->OwnMaterial().Values.Set("_Radius", 9.f);
  Seen("Eye");
  EXPECT_EQ(View.Find("Eye", "First")->Value("_Radius").x, 9);
  EXPECT_EQ(View.Find("Eye", "Second")->Value("_Radius").x, 3);
  EXPECT_EQ(second.Get<Renderer>()->SharedMaterial(), Shown.Materials.Get("Plain"));
}

TEST_F(StageTest, AModelIsMirroredAndFollowsItsJoints) {
  Content.Texts["models/Bug.json"] = R"({
    "Colors": {"Red": "#ff0000"}, "Material": "Plain", "Detail": 0.1,
    "Joints": [{"Name": "Body", "At": [0, 1, 0]}, {"Name": "Leg", "Parent": "Body", "At": [0.5, 1, 0], "Mirror": true}],
    "Shapes": [{"Joint": "Leg", "Shape": "Ball", "At": [0.5, 0.5, 0], "Size": [0.2, 0.5, 0.2], "Color": "Red", "Mirror": true}]
  })";
  SceneObject& bug = Show(R"({"Name": "Bug", "Position": [0, 0, 5], "ModelRenderer": {"Model": "Bug"}})");
  auto& model = *bug.Get<ModelRenderer>();
  EXPECT_LT(Distance(model.Joint("LeftLeg")->Position(), {-0.5f, 1, 5}), 0.001f);
  model.Joint("RightLeg")->SetLocalRotation(Quat::Euler({0, 0, 90}));
  Camera& camera = AddCamera();
  model.Prepare(camera);
  // The foot of the right leg was below it, and is now to the right.
  size_t right = static_cast<size_t>(model.GetModel()->JointIndex("RightLeg"));
  EXPECT_LT(Distance(model.Joints()[right].Point({0.5f, 0, 0}), {1.5f, 1, 5}), 0.001f);
  model.SetModel(model.GetModel());  // the model is new, in its normal pose, and drawn in the same frame
  model.Prepare(camera);
  EXPECT_LT(Distance(model.Joints()[right].Point({0.5f, 0, 0}), {0.5f, 0, 5}), 0.001f);

  EXPECT_EQ(model.Shape(), model.GetModel()->Shape.get());
  EXPECT_LT(model.ShadowShape()->Indices.size(), model.Shape()->Indices.size() / 2);
  camera.GetObject().SetPosition({0, 0, -30});
  model.Prepare(camera);
  EXPECT_EQ(model.Shape(), model.ShadowShape()) << "nobody could tell from there";

  Content.Texts["models/Broken.json"] =
      R"({"Joints": [{"Name": "Body"}], "Shapes": [{"Joint": "Tail", "Size": [1]}]})";
  EXPECT_THROW(Shown.Models.Get("Broken"), ContentError);
}

TEST_F(StageTest, AModelTakesItsFinishedShapesUntilItsTextIsEdited) {
  const std::string text = R"({
    "Colors": {"Red": "#ff0000"}, "Joints": [{"Name": "Body"}],
    "Shapes": [{"Joint": "Body", "Shape": "Ball", "At": [0, 1, 0], "Size": [0.5, 1, 0.5], "Color": "Red"}]
  })";
  Content.Texts["models/Egg.json"] = text;
  const ModelRef made = ModelLibrary(Content).Get("Egg");
  Content.Texts["models/Egg.shapes"] = PackShapes(*made, text);
  const ModelRef unpacked = ModelLibrary(Content).Get("Egg");
  for (auto shape : {&ModelShapes::Shape, &ModelShapes::FarShape}) {
    const Mesh &before = *((*made).*shape), &after = *((*unpacked).*shape);
    ASSERT_EQ(after.Indices.size(), before.Indices.size());
    EXPECT_LT(Distance(after.GetBounds().Extents, before.GetBounds().Extents), 0.001f);
    // The order has changed, but each triangle must still show its front.
    for (size_t i = 0; i < after.Indices.size(); i += 3) {
      auto corner = [&](size_t c) { return after.Vertices[after.Indices[i + c]]; };
      const Vec3 a = corner(0).Position, front = Cross(corner(1).Position - a, corner(2).Position - a);
      const MeshVertex& vertex = corner(0);
      ASSERT_GE(Dot(front, vertex.Normal), -1e-6f);
      ASSERT_LT(Distance(vertex.Normal, Vec3{a.x * 4, a.y - 1, a.z * 4}.Normalized()), 0.02f);
      ASSERT_EQ(vertex.Tint, (std::array<uint8_t, 4>{255, 0, 0, 255}));
      ASSERT_EQ(vertex.Weights, (std::array<uint8_t, 4>{255, 0, 255, 0}));
    }
  }

  Content.Texts["models/Egg.json"].replace(text.find("0.5, 1, 0.5"), 3, "2.0");
  EXPECT_NEAR(ModelLibrary(Content).Get("Egg")->Shape->GetBounds().Extents.x, 2, 0.05f);
}

float VolumeOf(const Mesh& mesh) {
  float sum = 0;
  for (size_t i = 0; i < mesh.Indices.size(); i += 3) {
    auto corner = [&](size_t c) { return mesh.Vertices[mesh.Indices[i + c]].Position; };
    sum += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
  }
  return sum;
}

TEST_F(StageTest, APlateOfAModelHasNoHolesOrIsRefused) {
  auto makeRoof = [&](const std::string& turn, float half) {
    Content.Texts["models/Roof.json"] =
        R"({"Colors": {"Red": "#ff0000"}, "Detail": 0.3, "Joints": [{"Name": "Root"}], "Shapes": [
            {"Shape": "Box", "Size": [1], "Color": "Red", "Use": "Paint"},
            {"Shape": "Box", "Size": [6, )" +
        std::to_string(half) + R"(, 6], "Round": 0, "Turn": [)" + turn + R"(], "Color": "Red"}]})";
    return ModelLibrary(Content).Get("Roof");
  };
  // Half the thickness that a plate needs for cells of 0.3
  for (const auto& [turn, half] : std::map<std::string, float>{
           {"0, 0, 0", 0.15f}, {"20, 0, 0", 0.192f}, {"45, 0, 0", 0.212f}, {"45, 35, 0", 0.254f}}) {
    EXPECT_THAT([&] { makeRoof(turn, half * 0.98f); },
                testing::ThrowsMessage<ContentError>(testing::HasSubstr("models/Roof.json: Shapes[1]")));
    const ModelRef roof = makeRoof(turn, half * 1.02f);
    const float volume = 12 * 12 * 2 * half * 1.02f;
    for (const MeshRef& shape : {roof->Shape, roof->FarShape})
      EXPECT_NEAR(VolumeOf(*shape), volume, volume * 0.1f) << turn;
  }
}

}  // namespace
}  // namespace Skelder
