#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "characters/PlayerController.h"
#include "support/TestMatch.h"

namespace Skelder {
namespace {

using testing::ElementsAre;

struct Lamp final : GameNetworkBehaviour, IGameFixedUpdateObserver {
  std::vector<std::string> Heard;
  int Steps = 0;
  void AwakeCallback() override {
    Heard.push_back("awake");
    AddStartHandler([this](SceneObject&) { Heard.push_back("start handler"); });
    AddStartServerHandler([this](SceneObject&) { Heard.push_back("server handler"); });
    AddStartClientHandler([this](SceneObject&) { Heard.push_back("client handler"); });
  }
  void StartServerCallback() override { Heard.push_back("server"); }
  void StartClientCallback() override { Heard.push_back("client"); }
  void StartCallback() override { Heard.push_back("start"); }
  void FixedUpdateLoop() override { Steps++; }
};

struct ComponentTest : testing::Test {
  TestMatch Match;
  TestMatch::Participant& Fox = Match.Join("fox");
  ComponentTest() {
    Match.Define("Lamp", [](SceneObject& object) { object.Add<Lamp>(); });
  }
};

TEST_F(ComponentTest, StartsOnceOnEachSideAndTakesPartWhileEnabled) {
  SceneObject& object = Match.Spawn("Lamp");
  Lamp& lamp = *object.Get<Lamp>();
  lamp.SetEnabled(false);
  Match.Steps(3);
  EXPECT_EQ(lamp.Steps, 0);
  lamp.SetEnabled(true);
  Match.Steps(3);
  EXPECT_EQ(lamp.Steps, 3);
  EXPECT_THAT(lamp.Heard, ElementsAre("awake", "server", "server handler", "start", "start handler"));
  Lamp& copy = *Match.Copy<Lamp>(Fox, object);
  EXPECT_THAT(copy.Heard, ElementsAre("awake", "client", "client handler", "start", "start handler"));
  copy.AddStartHandler([&](SceneObject&) { copy.Heard.push_back("at once"); });
  EXPECT_EQ(copy.Heard.back(), "at once");

  copy.Unspawn();  // has no effect on a client
  lamp.UnspawnAfterDelay(1);
  Match.Seconds(0.9);
  EXPECT_TRUE(Match.Copy<Lamp>(Fox, object));
  Match.Seconds(0.2);
  EXPECT_FALSE(Fox.TheWorld.FindByName("Lamp") || Match.Server.TheWorld.FindByName("Lamp"));
}

TEST_F(ComponentTest, AHolderTellsOfWhatItHoldsNow) {
  NetworkBehaviourHolder<Lamp> holder;
  std::string heard;
  holder.AddStartHandler([&] { heard += "each "; });
  Lamp& first = *Match.Spawn("Lamp").Get<Lamp>();
  holder.SetBehaviour(&first);
  holder.AddStartHandler([&] { heard += "first "; });
  EXPECT_EQ(heard, "");
  Match.Steps(1);
  EXPECT_EQ(heard, "each first ");
  EXPECT_TRUE(holder.IsStarted);
  EXPECT_FALSE(holder.IsLocal());

  Lamp& replaced = *Match.Spawn("Lamp").Get<Lamp>();
  holder.SetBehaviour(&replaced);
  EXPECT_FALSE(holder.IsStarted) << "the next match's screen would show what isn't there yet";
  holder.SetBehaviour(&first);
  Match.Steps(1);
  EXPECT_EQ(heard, "each first each ");
  first.Unspawn();
  EXPECT_EQ(holder.Behaviour(), nullptr);
}

TEST_F(ComponentTest, AProfileTravelsInItsFixedForm) {
  PlayerProfile profile("A", "b", "guard", "", 1, -2, 3, {{"boot", 4}});
  EXPECT_EQ(profile.TeamId, "b");
  const Bytes bytes = profile.GetProfileData().Data;
  EXPECT_THAT(bytes, ElementsAre(1, 1, 'A', 1, 1, 'b', 1, 5, 'g', 'u', 'a', 'r', 'd', 1, 1, 'b',  //
                                 1, 0, 0, 0, 0xFE, 0xFF, 0xFF, 0xFF, 3, 0, 0, 0,                  //
                                 1, 10, 10, 8, 10, 4, 'b', 'o', 'o', 't', 16, 4));
  PlayerProfile copy(ProfileDataStruct{bytes});
  EXPECT_EQ(copy.CharScore, -2);
  EXPECT_EQ(copy.Items, profile.Items);

  auto& player = *Match.PlayerOf(Fox).Get<PlayerController>();
  player.Setup(profile, false);
  player.UpdateTeamId("blue");
  Match.Steps(2);
  auto& known = *Fox.Player()->Get<PlayerController>();
  EXPECT_EQ(known.PlayerProfile().TeamId, "blue");
  EXPECT_TRUE(known.IsGuard());
}

}  // namespace
}  // namespace Skelder
