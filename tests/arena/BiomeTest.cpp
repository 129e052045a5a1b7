#include "ArenaFixture.h"
#include "match/BiomeController.h"
#include "match/BiomeManager.h"
#include "match/BiomeObjects.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

struct Listener : Component, ILake, IIce, IBiomeObserver {
  std::vector<std::string> Log;
  void StartSwimming() override { Log.push_back("swims"); }
  void StopSwimming() override { Log.push_back("swims no more"); }
  void OnEnterIce() override { Log.push_back("on ice"); }
  void OnExitIce() override { Log.push_back("off ice"); }
  void OnStartSliding() override {}
  void OnStopSliding() override {}
  void OnBiomeChange(BiomeType, BiomeType newBiome) override { Log.emplace_back(NameOf(newBiome)); }
  std::vector<std::string> Take() { return std::exchange(Log, {}); }
};

struct BiomeTest : ArenaFixture {
  BiomeManager& Biomes = *Core.BiomeManager;

  template <class Controller>
  SceneObject& MakeGround(BiomeType type, uint8_t id) {
    SceneObject& object = TheWorld.Create(std::string(NameOf(type)));
    auto& identifier = object.Add<BiomeIdentifier>();
    identifier.BiomeType = type;
    identifier.Id = id;
    object.Add<Controller>();
    return object;
  }
};

TEST_F(BiomeTest, WithoutAMapAllIsGrassUpToItsEdge) {
  EXPECT_EQ(Biomes.GetBiome(Vec2{299.9f, 0}), (BiomeCell{BiomeType::GrassDefault, 0}));
  EXPECT_EQ(Biomes.GetBiome(Vec3{300, 0, 0}), BiomeCell());
  Biomes.UpdateBiome(BiomeType::Rock, {10, 10}, 8.8f, 8.8f);
  EXPECT_EQ(Biomes.GetBiome(Vec2{10, 10}).Type, BiomeType::Rock);
  EXPECT_EQ(Biomes.GetBiome(Vec2{20, 10}).Type, BiomeType::GrassDefault);
}

TEST_F(BiomeTest, ObjectsAreNamedOnceByTypeAndId) {
  SceneObject& lake = MakeGround<LakeController>(BiomeType::Water, 5);
  SceneObject& second = MakeGround<LakeController>(BiomeType::Water, 5);
  SceneObject& none = MakeGround<LakeController>(BiomeType::Water, 0);
  Steps(1);
  EXPECT_EQ(Biomes.GetTargetObj({BiomeType::Water, 5}), &lake);
  EXPECT_FALSE(lake.Get<BiomeIdentifier>());
  EXPECT_TRUE(second.Get<BiomeIdentifier>()) << "the first one stays";
  EXPECT_FALSE(none.Get<BiomeIdentifier>());
  EXPECT_FALSE(Biomes.GetTargetObj({BiomeType::Water, 0}));
}

TEST_F(BiomeTest, AChangeOfTheMapIsNoticedByThoseWhoStandStill) {
  SceneObject& player = MakePlayer({10, 0, 10});
  auto& controller = player.Add<BiomeController>();
  auto& listener = player.Add<Listener>();
  Steps(1);
  EXPECT_THAT(listener.Take(), ElementsAre("GrassDefault"));
  Biomes.UpdateBiome(BiomeType::Rock, {10, 10}, 8, 8);
  Steps(31);
  EXPECT_THAT(listener.Take(), ElementsAre("Rock"));
  EXPECT_EQ(controller.CurrentBiome(), BiomeType::Rock);
}

}  // namespace
}  // namespace Skelder
