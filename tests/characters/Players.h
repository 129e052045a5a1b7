#pragma once

#include <gtest/gtest.h>

#include <deque>

#include "characters/CharacterComponents.h"
#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "core/Layers.h"
#include "engine/Bundle.h"
#include "engine/physics/Collider.h"
#include "input/GameInputs.h"

namespace Skelder {

class Steering final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  Vec2 Direction;
  int32_t Executed = 0;

protected:
  void FixedUpdateLoop() override {
    if (IsServer()) {
      if (_queue.empty()) return;
      Get<MovementController>()->Move(_queue.front());
      _queue.pop_front();
      Executed++;
      return;
    }
    if (!IsLocalPlayer()) return;
    if (Direction != Vec2{}) {
      MoveGameInput input(Direction, Tick());
      Get<MovementController>()->Move(input);
      _moves.push_back(input);
    }
    if (++_count % 3 == 0 && !_moves.empty()) {
      std::vector<uint8_t> bytes;
      for (auto& move : _moves) {
        ByteWriter writer;
        move.Serialize(writer);
        bytes.insert(bytes.end(), writer.Data().begin(), writer.Data().end());
      }
      CmdMoves(bytes);
      _moves.clear();
    }
  }

private:
  void OnMoves(const Bytes& bytes) {
    ByteReader reader(bytes, Tick());
    while (!reader.AtEnd()) {
      MoveGameInput input;
      input.Deserialize(reader);
      _queue.push_back(input);
    }
  }
  Command<Bytes> CmdMoves{this, "CmdMoves", &Steering::OnMoves};
  std::vector<MoveGameInput> _moves;
  std::deque<MoveGameInput> _queue;
  int _count = 0;
};

struct Participant {
  explicit Participant(ITimeSource& time, bool isClient) : TheWorld({.Layers = GameLayers(), .IsClient = isClient, .Time = &time}) {
    MatchSetup setup;
    Assets = std::make_shared<AssetBundleWrapper>(std::make_shared<Bundle>(std::vector<std::string>{SKELDER_SOURCE_DIR "/content"}));
    setup.GameConfig = std::make_shared<GameConfig>(*Assets);
    auto something = std::make_shared<int>();
    if (isClient) {
      setup.Client = {something, reinterpret_cast<GameNetworkClient*>(something.get())};
    } else {
      setup.Server = {something, reinterpret_cast<GameNetworkServer*>(something.get())};
    }
    Core().Setup(setup);
    RegisterCharacterComponents(Registry);
    Registry.Add<NetworkIdentity>();
    Registry.Add<Collider>();
    Registry.Add<Body>();
  }
  GameCore& Core() { return GameCore::Of(TheWorld); }
  Network& Net() { return Network::Of(TheWorld); }
  SceneObject& Make(const std::string& name, Vec3 position) {
    return Templates.Create(name, nullptr, [&](SceneObject& object) {
      object.SetPosition(position);
      if (object.Get<PlayerController>()) object.Add<Steering>();
    });
  }

  World TheWorld;
  Bundle Content{{SKELDER_SOURCE_DIR "/content"}};
  ComponentRegistry Registry;
  TemplateLibrary Templates{TheWorld, Content, Registry};
};

struct PlayersTest : testing::Test {
  ManualTimeSource Time;
  SimulatedNetwork Wire{Time};
  Participant Server{Time, false};
  std::vector<std::unique_ptr<Participant>> Clients;

  PlayersTest() {
    Server.Net().Server.Start(Wire.Listen(1));
    Server.Core().GameLoop->StartLoop();
    Server.Net().Server.Spawn(Server.Make("MovementSyncController", {}));
  }
  Participant& Join(Vec3 position) {
    Clients.push_back(std::make_unique<Participant>(Time, true));
    Participant& client = *Clients.back();
    for (std::string name : {"characters/panda", "MovementSyncController"})
      client.Net().Client.RegisterSpawnHandler(AssetId(name), {[&client, name](Vec3 place) { return &client.Make(name, place); }, {}});
    client.Net().Client.Connect(Wire.Connect(1));
    Steps(60);
    client.Core().GameLoop->RefreshClientTick(Server.Core().GameLoop->StartTime());
    Server.Net().Server.SetPlayer(*Server.Net().Server.Connections().back(), Server.Make("characters/panda", position));
    Steps(60);
    return client;
  }
  void Steps(int count) {
    for (; count > 0; count--) {
      Time.Seconds += Clock::FixedStepSeconds;
      Server.TheWorld.Advance(Clock::FixedStepSeconds);
      for (auto& client : Clients) client->TheWorld.Advance(Clock::FixedStepSeconds);
    }
  }
};

}  // namespace Skelder
