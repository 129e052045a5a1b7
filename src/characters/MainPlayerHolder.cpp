#include "characters/MainPlayerHolder.h"

namespace Skelder {

MainPlayerHolder::MainPlayerHolder(World& world, IAnalytics* analytics)
    : InputHolder(analytics), InventoryHolder(analytics), _world(world) {
  Carry(InputHolder);
  Carry(InventoryHolder);
  Carry(TeamInputHolder);
  Carry(VisibilityHolder);
}

void MainPlayerHolder::SetupSpawnedPlayer(SceneObject* player) {
  if (!player) return;
  if (auto* controller = player->Get<PlayerController>())
    controller->AddStartLocalPlayerHandler(WhenStarted());
  _spawnedPlayers.push_back(player);
}

void MainPlayerHolder::SetupUnspawnedPlayer(SceneObject* player) {
  if (player && Behaviour() && Behaviour() == player->Get<PlayerController>()) OnPlayerUnspawned();
  std::erase_if(_spawnedPlayers, [&](const Ref<SceneObject>& known) { return !known || known == player; });
}

void MainPlayerHolder::SetupAnyPlayer(SceneObject* player) {
  if (auto* controller = player ? player->Get<PlayerController>() : nullptr)
    controller->AddStartHandler(WhenStarted());
}

// The player can live longer than this holder.
GameNetworkBehaviour::Handler MainPlayerHolder::WhenStarted() {
  return _lifetime.Bind([this](SceneObject& player) { OnPlayerStarted(player); });
}

// Update the other holders first, because code that hears of the new main player may use them at once.
void MainPlayerHolder::OnPlayerStarted(SceneObject& player) {
  for (const auto& carry : _carried) carry(&player);
  SetBehaviour(player.Get<PlayerController>());
  if (auto* camera = _world.FindFirst<IMainPlayerCamera>()) {
    camera->SetZoomLock(false);
    camera->ResetZoom();
    if (auto* modifier = player.Get<CameraModifier>()) {
      camera->SetZoomForRange(modifier->Range);
      camera->SetZoomLock(true);
    }
  }
}

void MainPlayerHolder::OnPlayerUnspawned() {
  for (const auto& carry : _carried) carry(nullptr);
  SetBehaviour(nullptr);
}

}  // namespace Skelder
