#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "engine/Preferences.h"
#include "engine/Template.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/RecordingView.h"
#include "engine/view/Stage.h"
#include "presentation/QualityManager.h"
#include "presentation/ShaderConstants.h"
#include "presentation/arena/RedZoneRenderer.h"
#include "presentation/camera/PreferredCamera.h"
#include "presentation/camera/ReflectionCamera.h"
#include "presentation/effects/Palette.h"
#include "services/IAnalytics.h"
#include "support/NewFolder.h"

namespace Skelder {
namespace {

struct GraphicsQuality : testing::Test {
  QualityManager Start(const Hardware& hardware = {}) {
    return QualityManager(*Content, Shown, Stored, hardware, Analytics);
  }
  std::shared_ptr<IContent> Plain = AssetBundleLibrary::OpenLocalBundle(),
                            Content = std::make_shared<StyledContent>(*Plain);
  RecordingView View;
  World Game;
  Stage& Shown = Game.AddService<Stage>(Game, View, *Content);
  Preferences Stored{NewFolder("graphics") + "/preferences.json"};
  struct : IAnalytics {
    void OneTimeEvent(const std::string& name, const EventParameters*) override { Events.insert(name); }
    std::set<std::string> Events;
  } Analytics;
};

TEST_F(GraphicsQuality, SuitsTheDeviceAndIsRememberedFromThenOn) {
  constexpr Hardware strong{35, 8000, 16000, 3000, 8}, withoutCard{35, 0, 16000, 3000, 8},
      oldPhone{20, 512, 2000, 1200, 4}, littleMemory{35, 8000, 2000, 3000, 8}, tooOld{10, 512, 2000, 1200, 4};
  const int best = Start().LevelCount() - 1;
  struct Device {
    const char* Name;
    Hardware Parts;
    int Level;
    const char* Reported = "";  // so that the makers know whose parts can't be told
  };
  for (const Device& device : {Device{"strong", strong, best},
                               {"without a card", withoutCard, 0, "QualityDataError"},
                               {"too old", tooOld, 0, "BelowMinimumRequirement"},
                               {"an old phone", oldPhone, best - 1},
                               {"with little memory", littleMemory, best - 1}}) {
    SCOPED_TRACE(device.Name);
    Stored.DeleteKey(QualityManager::KeySavedQualityLevel);
    Analytics.Events.clear();
    EXPECT_EQ(Start(device.Parts).Level(), device.Level);
    EXPECT_TRUE(Stored.IsStored(QualityManager::KeySavedQualityLevel));
    EXPECT_EQ(Start(strong).Level(), device.Level);
    EXPECT_EQ(Analytics.Events,
              *device.Reported ? std::set<std::string>{device.Reported} : std::set<std::string>());
  }
  for (int Hardware::*part :
       {&Hardware::GraphicsShaderLevel, &Hardware::GraphicsMemorySize, &Hardware::SystemMemorySize,
        &Hardware::ProcessorFrequency, &Hardware::ProcessorCount}) {
    Stored.DeleteKey(QualityManager::KeySavedQualityLevel);
    Hardware weak = strong;
    weak.*part = 1;
    EXPECT_LT(Start(weak).Level(), best) << "each part can be the weakest";
  }
  const int modern = Hardware::Of(Shown).GraphicsShaderLevel;
  View.Graphics.OpenGlEs = 2;
  EXPECT_EQ(modern, strong.GraphicsShaderLevel);
  EXPECT_EQ(Hardware::Of(Shown).GraphicsShaderLevel, oldPhone.GraphicsShaderLevel);
}

TEST_F(GraphicsQuality, StaysWithinItsLevelsAndTellsOfEachApplication) {
  Stored.SetInt(QualityManager::KeySavedQualityLevel, 99);
  QualityManager quality = Start();
  EXPECT_EQ(quality.Level(), quality.LevelCount() - 1);
  int told = 0;
  Connection changed = quality.OnQualityChanged.Connect([&] { told++; });
  EXPECT_FALSE(quality.IncreaseQuality(true));
  EXPECT_EQ(told, 1);
  while (quality.DecreaseQuality(true)) {
  }
  EXPECT_EQ(Stored.GetInt(QualityManager::KeySavedQualityLevel, -1), 0);
  EXPECT_LT(Shown.Quality.Scale, 1);
}

TEST_F(GraphicsQuality, ChangesShadowsLightAndReflectionsAtOnce) {
  ComponentRegistry registry;
  AddClientComponents(registry);
  auto& quality = Game.AddService<QualityManager>(*Content, Shown, Stored, Hardware{}, Analytics);
  auto& templates = Game.AddService<TemplateLibrary>(Game, *Content, registry);
  Shown.SetKeywordEnabled("SHADOW", true);  // as the menus have it
  constexpr float menuShadows = 0.7f;
  Shown.Globals.Set(ShaderConstants::ShadowIntensity, menuShadows);
  quality.ApplyQualityLevel(0, false);
  const auto& passes = templates.Create("GameplayCamera").Get<PreferredCamera>()->settings.Passes;
  const auto buffers = [&] {
    return std::pair(Shown.Globals.Texture("_reflectionLight"),
                     Shown.Globals.Texture("_preferredPassBuffer0"));
  };
  Game.Advance(1. / 60);
  EXPECT_FALSE(Shown.HasKeyword("SHADOW")) << "a weak device has none from the beginning";
  for (const int level : {0, quality.LevelCount() - 1, 0}) {
    View.Shots.clear();
    quality.ApplyQualityLevel(level, false);
    EXPECT_FALSE(View.Shots["Preparation"].empty()) << "or the first shots of the next fight stutter";
    Game.Advance(1. / 60);
    View.Shots.clear();
    Shown.Render();
    const bool isFull = level > 0;
    EXPECT_EQ(Shown.HasKeyword("SHADOW"), isFull);
    EXPECT_EQ(Shown.HasKeyword("LIGHTING"), isFull);
    EXPECT_EQ(View.Shots.contains("Reflection"), isFull);
    EXPECT_EQ(View.Shots.contains("Camera (for Lighting pass)"), isFull);
    const auto drawnInto = buffers();
    Game.Advance(1. / 60);
    EXPECT_EQ(buffers(), drawnInto) << "new buffers in each frame take as long as the frame itself";
    EXPECT_TRUE(!isFull || passes.at(0).downscale > 1)
        << "light is soft, so most of its pixels would be wasted";

    auto& zone = *templates.Create("renderers/RedZoneRenderer").Get<RedZoneRenderer>();
    zone.SetupRedZone();
    int fires = 0;
    zone.GetObject().EachInChildren<ParticleSystem>(
        [&](const ParticleSystem& fire) { fires += fire.GetObject().IsActiveInHierarchy(); });
    EXPECT_EQ(fires > 1, isFull) << "the edge of the zone slows weak devices down";
  }
  quality.ApplyQualityLevel(quality.LevelCount() - 1, false);
  Game.Advance(1. / 60);
  EXPECT_NE(Shown.Globals.Vector("_preferredPassBuffer0_ST"), Vec4());
  EXPECT_NE(Shown.Globals.Float(ShaderConstants::ShadowIntensity), menuShadows);
  quality.ApplyQualityLevel(0, false);
  Game.Destroy(&Shown.MainCamera()->GetObject());
  Game.Advance(1. / 60);
  EXPECT_EQ(Shown.Globals.Vector("_preferredPassBuffer0_ST"), Vec4())
      << "without a match, nothing is lit by its fires";
  EXPECT_EQ(Shown.Globals.Float(ShaderConstants::ShadowIntensity), menuShadows)
      << "the menus keep the arena's light";
  EXPECT_TRUE(Shown.HasKeyword("SHADOW")) << "the menus have lost their shadows";
}

TEST(PreferredCamera, TellsShadersWhereThePictureLiesInItsBuffer) {
  PreferredPassSettings pass{.downscale = 4};
  const PassBuffer plain(pass, 1920, 1080);
  EXPECT_EQ(std::pair(plain.Width, plain.Height), std::pair(480, 270));
  EXPECT_EQ(plain.UVTransform, Vec4(1, 1, 0, 0));
  pass.padding = {.left = 10, .right = 10, .top = 5, .bottom = 5};
  const PassBuffer padded(pass, 1920, 1080);
  EXPECT_EQ(std::pair(padded.Width, padded.Height), std::pair(576, 297));
  EXPECT_FLOAT_EQ(padded.UVTransform.x, 480.f / 576);
  EXPECT_FLOAT_EQ(padded.UVTransform.w, 54.f / 1188);
}

// Points on the plane have the depth of the near plane, and points below it aren't drawn.
TEST(ReflectionCamera, CutsOffWhatLiesBelowItsPlane) {
  const Matrix4 toCamera = Matrix4::WorldToCamera({3, -9, -4}, Quat::Euler({-50, 0, 0}));
  const Matrix4 projection = ReflectionCamera::CreateObliqueProjectionMatrix(
      Matrix4::Perspective(40, 1.5f, 0.3f, 80), toCamera.Inverse().Transposed() * Vec4(0, 1, 0, 0));
  auto depth = [&](Vec3 point) {
    const Vec4 clip = projection * (toCamera * Vec4(point, 1));
    return clip.z / clip.w;
  };
  EXPECT_NEAR(depth({3, 0, 4}), -1, 0.001f);
  EXPECT_GT(depth({3, 1, 4}), -1);
  EXPECT_LT(depth({3, -1, 3}), -1);
}

TEST(Palette, MakesShadesThatGoWithAColour) {
  using namespace TopPaletteGenerator;
  World world;
  auto& triad = world.Create("Palette").Add<TPG_Triad_Palette>();
  triad.MainColor = {0.8f, 0.08f, 0.08f, 1};  // with a saturation of 0.9
  triad.Angle = 400;
  triad.saturationRange = triad.valueRange = 0.1f;
  triad.ResetPalette();
  auto isNear = [](Color a, Color b) {
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.01f;
  };
  EXPECT_TRUE(isNear(triad.CompColor, {0.08f, 0.8f, 0.8f, 1}));
  EXPECT_TRUE(isNear(triad.ColorA, triad.MainColor)) << "more than a full turn is one";
  const auto& shades = triad.mainColors.ColorKeys();
  ASSERT_EQ(shades.size(), 5u);
  EXPECT_TRUE(isNear(shades[2].Tint, triad.MainColor));
  EXPECT_TRUE(isNear(shades[0].Tint, {0.6f, 0.18f, 0.18f, 1}));
  EXPECT_TRUE(isNear(shades[4].Tint, {1, 0.3f, 0.3f, 1}));

  for (int i = 0; i < 1000; i++) {
    auto channel = [&] { return 0.2f + 0.6f * world.Effects.Value(); };
    triad.MainColor = {channel(), channel(), channel(), 1};
    triad.ResetPalette();
    EXPECT_TRUE(isNear(triad.mainColors.ColorKeys()[2].Tint, triad.MainColor)) << "colour " << i;
  }
}

}  // namespace
}  // namespace Skelder
