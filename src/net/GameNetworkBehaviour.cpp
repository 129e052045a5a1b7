#include "net/GameNetworkBehaviour.h"

namespace Skelder {

GameCore& GameNetworkBehaviour::Core() const {
  if (!_core) _core = &GameCore::Of(GetWorld());
  return *_core;
}

void GameNetworkBehaviour::StartHandlers::Add(GameNetworkBehaviour& owner, Handler handler) {
  if (!handler) return;
  if (_hasStarted) {
    handler(owner.GetObject());
  } else {
    _waiting.push_back(std::move(handler));
  }
}

void GameNetworkBehaviour::StartHandlers::Run(GameNetworkBehaviour& owner) {
  _hasStarted = true;
  for (const Handler& handler : std::exchange(_waiting, {})) Guarded([&] { handler(owner.GetObject()); });
}

void GameNetworkBehaviour::OnStartServer() {
  StartServerCallback();
  _startServer.Run(*this);
}
void GameNetworkBehaviour::OnStartClient() {
  StartClientCallback();
  _startClient.Run(*this);
}
void GameNetworkBehaviour::OnStartLocalPlayer() {
  StartLocalPlayerCallback();
  _startLocalPlayer.Run(*this);
}

void GameNetworkBehaviour::Start() {
  if (IsActiveAndEnabled()) Core().AddObserver(*this);
  SetHookGuard(false);
  Guarded([&] { StartCallback(); });
  _start.Run(*this);
}

void GameNetworkBehaviour::OnEnable() {
  if (HasStarted()) Core().AddObserver(*this);
}
void GameNetworkBehaviour::OnDisable() {
  if (HasStarted()) Core().RemoveObserver(*this);
}

void GameNetworkBehaviour::Unspawn() {
  if (!IsServer() || _unspawned) return;
  _unspawned = true;
  GetNetwork().Server.Unspawn(GetObject());
}

void GameNetworkBehaviour::UnspawnAfterDelay(float seconds) {
  if (!IsServer()) return;
  GetWorld().After(
      seconds, [this] { Unspawn(); }, this);
}

}  // namespace Skelder
