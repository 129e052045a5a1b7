#include "net/GameNetworkBehaviour.h"

namespace Skelder {

void GameNetworkBehaviour::OnStartServer() {
  StartServerCallback();
  _startServer.Run(GetObject());
}
void GameNetworkBehaviour::OnStartClient() {
  StartClientCallback();
  _startClient.Run(GetObject());
}
void GameNetworkBehaviour::OnStartLocalPlayer() {
  StartLocalPlayerCallback();
  _startLocalPlayer.Run(GetObject());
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
