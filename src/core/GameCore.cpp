#include "core/GameCore.h"

#include "engine/net/Network.h"
#include "input/GameInputProcessor.h"
#include "match/BiomeManager.h"
#include "net/GameNetworkClient.h"
#include "net/NetworkStatusManager.h"

namespace Skelder {

GameCore& GameCore::Of(World& world) {
  if (GameCore* core = Instance(world)) return *core;
  throw MissingObject("the game core of this world is gone");
}

GameCore::~GameCore() = default;

void GameCore::Setup(MatchSetup setup) {
  if (_inPass) throw std::logic_error("a match can't be set up inside a pass of the last one; wait a frame");
  if (_enabled) EndMatch();
  Match = std::move(setup);
  // The time at which a step was due: several late ones in a row still are a tick apart. A match inside the
  // client waits for nobody else, so its time stands still with the program.
  const bool isInsideClient = IsClient() && IsServer();
  auto seconds = [isInsideClient, &time = GetWorld().Time] {
    return isInsideClient ? static_cast<double>(time.FixedSteps) * Clock::FixedStepSeconds
                          : time.NetworkSeconds() - time.LateSeconds;
  };
  GameLoop = std::make_unique<Skelder::GameLoop>(seconds, _enabled);
  GameInputProcessor = std::make_unique<Skelder::GameInputProcessor>(*this);
  GamePhysics = std::make_unique<Skelder::GamePhysics>(GetWorld(), _enabled);
  NetworkStatusManager = std::make_unique<Skelder::NetworkStatusManager>();
  BiomeManager = std::make_unique<Skelder::BiomeManager>(GetWorld());
  // Ticks are sent with 16 bits. The match's clock says which full tick is meant.
  Network::Of(GetWorld()).Now = [this] { return GameLoop->Tick(); };
  _enabled = true;
}

void GameCore::ShutDown() {
  if (!_enabled) return;
  _enabled = false;
  if (!_inPass) EndMatch();
}

void GameCore::EndMatch() {
  GameLoop->Clear();
  GamePhysics->Clear();
  Match.Client = nullptr;
  Match.Server = nullptr;
}

template <class Pass>
void GameCore::Run(Pass&& pass) {
  if (!_enabled) return;
  _inPass = true;
  Guarded(pass);
  _inPass = false;
  if (!_enabled) EndMatch();
}

void GameCore::OnFrame() {
  Run([&] { GameLoop->Update(); });
}

void GameCore::OnFixedStep() {
  Run([&] {
    GameLoop->FixedUpdate();
    if (_enabled) GameInputProcessor->UpdateInputs(GameLoop->Tick());
    if (_enabled) GamePhysics->UpdatePhysics();
    if (_enabled && IsClient() && !IsServer()) CheckNetwork();
  });
}

void GameCore::CheckNetwork() {
  auto client = Match.Client;
  if (!client->IsConnected()) return;
  NetworkStatusManager->Update(client->RTT(), client->Ping(), client->PacketLossIn(),
                               client->PacketLossOut());
  if (NetworkStatusManager->ShouldDisconnect) client->Disconnect(true);
}

void GameCore::AddObserver(Component& component) {
  if (!_enabled) return;
  if (auto* observer = dynamic_cast<IGameFixedUpdateObserver*>(&component)) GameLoop->AddObserver(observer);
  if (auto* observer = dynamic_cast<IGameUpdateObserver*>(&component)) GameLoop->AddObserver(observer);
  if (auto* observer = dynamic_cast<IGamePhysicsObserver*>(&component)) GamePhysics->AddObserver(observer);
}

void GameCore::RemoveObserver(Component& component) {
  if (!GameLoop) return;
  if (auto* observer = dynamic_cast<IGameFixedUpdateObserver*>(&component))
    GameLoop->RemoveObserver(observer);
  if (auto* observer = dynamic_cast<IGameUpdateObserver*>(&component)) GameLoop->RemoveObserver(observer);
  if (auto* observer = dynamic_cast<IGamePhysicsObserver*>(&component)) GamePhysics->RemoveObserver(observer);
}

}  // namespace Skelder
