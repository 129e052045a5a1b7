#pragma once

#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <vector>

#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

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
  static constexpr const char* Unreadable = "unreadable";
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
  void OnTell(const std::string& text) {
    if (text == Unreadable) throw WireError("a call of another release");
    Heard.push_back(text);
  }
  void OnCount(int32_t number) { Heard.push_back(std::to_string(number)); }
  void OnTargetTell(Sample sample) { Heard.push_back(sample.B); }
};

// A server and its clients on a simulated network.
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

// Either all clients receive the object, or none.
struct Curtain final : Component, IObserverPolicy {
  bool IsOpen = true;
  bool IsSeen = true;  // in a match inside the client
  float Interval = 1;
  bool OnCheckObserver(NetworkConnection&) override { return IsOpen; }
  bool OnRebuildObservers(std::vector<NetworkConnection*>&, bool) override { return !IsOpen; }
  void OnSetLocalVisibility(bool isSeen) override { IsSeen = isSeen; }
  float RebuildInterval() const override { return Interval; }
};

}  // namespace Skelder
