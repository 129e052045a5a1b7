#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/net/NetworkBehaviour.h"

namespace Skelder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint16_t Port = 7788;

struct Sample {
  int16_t A = 0;
  std::string B;
  static constexpr auto Fields = FieldList(Field("A", &Sample::A), Field("B", &Sample::B));
};

struct Chat {
  static constexpr uint8_t MessageId = 120;
  std::string Text;
  static constexpr auto Fields = FieldList(Field("Text", &Chat::Text));
};

class Probe : public NetworkBehaviour {
public:
  std::vector<std::string> Heard;

  Synced<int32_t> Number{this, 7, &Probe::OnNumber};
  Synced<Sample> Record{this};
  Synced<Deadline> Until{this};
  SyncedList<int16_t> List{this};
  Command<int32_t, std::string> CmdSay{this, "CmdSay", &Probe::OnCmdSay};
  Rpc<std::string> RpcTell{this, "RpcTell", &Probe::OnTell};
  Rpc<int32_t> RpcCount{this, "RpcCount", &Probe::OnCount, Channel::Unreliable};
  TargetRpc<Sample> TargetTell{this, "TargetTell", &Probe::OnTargetTell};

protected:
  void OnStartServer() override { Heard.push_back("server"); }
  void OnStartClient() override { Heard.push_back(IsLocalPlayer() ? "client as player" : "client"); }
  void OnStartLocalPlayer() override { Heard.push_back("player"); }
  void Start() override {
    SetHookGuard(false);
    Heard.push_back("start");
  }

private:
  void OnNumber(int32_t value) { Heard.push_back(std::to_string(Number) + "->" + std::to_string(value)); }
  void OnCmdSay(int32_t number, const std::string& text) { Heard.push_back(std::to_string(number) + text); }
  void OnTell(const std::string& text) { Heard.push_back(text); }
  void OnCount(int32_t number) { Heard.push_back(std::to_string(number)); }
  void OnTargetTell(Sample sample) { Heard.push_back(sample.B); }
};

// A server and its clients on a simulated network, stepped together.
struct NetworkTest : testing::Test {
  ManualTimeSource Time;
  SimulatedNetwork Wire{Time};
  std::vector<std::unique_ptr<World>> Worlds;
  World& ServerWorld = Add();
  Network& Server = Network::Of(ServerWorld);

  NetworkTest() { Server.Server.Start(Wire.Listen(Port)); }

  World& Add() {
    Worlds.push_back(std::make_unique<World>(WorldSetup{.Time = &Time}));
    return *Worlds.back();
  }
  Network& Join() {
    Network& client = Network::Of(Add());
    client.Client.RegisterSpawnHandler(AssetId("Probe"), {[&client](Vec3 position) {
                                                            SceneObject& object = Make(client.TheWorld);
                                                            object.SetPosition(position);
                                                            return &object;
                                                          },
                                                          {}});
    client.Client.Connect(Wire.Connect(Port));
    return client;
  }
  static SceneObject& Make(World& world) {
    SceneObject& object = world.Create("probe");
    object.Add<NetworkIdentity>().AssetId = AssetId("Probe");
    object.Add<Probe>();
    return object;
  }
  void Steps(int count) {
    for (; count > 0; count--) {
      Time.Seconds += Clock::FixedStepSeconds;
      for (auto& world : Worlds) world->FixedStep();
    }
  }
  NetworkConnection& LastConnection() { return *Server.Server.Connections().back(); }
};

TEST_F(NetworkTest, AnObjectLivesOnBothSides) {
  Network& client = Join();
  Steps(3);
  SceneObject& object = Make(ServerWorld);
  Probe& probe = *object.Get<Probe>();
  probe.Number = 8;
  object.SetPosition({1, 2, 3});
  Server.Server.SetPlayer(LastConnection(), object);
  probe.RpcTell("hello");
  Steps(1);
  Probe* copy = client.Find<Probe>(probe.NetId());
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->GetObject().Position(), Vec3(1, 2, 3));
  EXPECT_EQ(copy->Number, 8);
  Steps(1);
  EXPECT_THAT(probe.Heard, ElementsAre("server", "start"));
  EXPECT_THAT(copy->Heard, ElementsAre("client as player", "player", "start", "hello"));

  copy->Heard.clear();
  probe.Heard.clear();
  probe.Number = 9;
  probe.Number = 9;
  probe.Record = Sample{5, "five"};
  probe.List.Add(3);
  probe.List.Add(4);
  probe.List.RemoveAt(0);
  copy->CmdSay(1, " word");
  Steps(2);
  EXPECT_THAT(copy->Heard, ElementsAre("8->9"));
  EXPECT_EQ(copy->Record->B, "five");
  EXPECT_THAT(copy->List.Items(), ElementsAre(4));
  EXPECT_THAT(probe.Heard, ElementsAre("1 word"));

  ServerWorld.Destroy(&object);
  Steps(1);
  EXPECT_TRUE(client.Objects().empty());
  EXPECT_EQ(client.TheWorld.FindByName("probe"), nullptr);
}

}  // namespace
}  // namespace Skelder
