#pragma once

#include <functional>
#include <vector>

#include "characters/GameVisibilityHolder.h"
#include "characters/MainPlayerCamera.h"
#include "characters/PlayerController.h"
#include "engine/Lifetime.h"
#include "input/GameInputHolder.h"
#include "input/TeamInputController.h"
#include "net/NetworkBehaviourHolder.h"
#include "skills/inventory/GameInventoryHolder.h"

namespace Skelder {

// Part of a character's template: how much the camera shows while it follows this player.
class CameraModifier final : public Component {
public:
  float Range = 0;
  static constexpr auto Fields = FieldList(Field("Range", &CameraModifier::Range));
};

class MainPlayerHolder;

// Objects in the arena, and components of players, implement this to receive the main player.
class IMainPlayerDependencyInjector {
public:
  virtual ~IMainPlayerDependencyInjector() = default;
  virtual void SetupMainPlayerHolder(MainPlayerHolder& holder) = 0;
};

// The player that this client shows: its own or the one that it watches. The other holders that belong to it
// always hold the same player.
class MainPlayerHolder final : public NetworkBehaviourHolder<PlayerController> {
public:
  explicit MainPlayerHolder(World& world, IAnalytics* analytics = nullptr);

  GameInputHolder InputHolder;
  GameInventoryHolder InventoryHolder;
  Skelder::TeamInputHolder TeamInputHolder;
  GameVisibilityHolder VisibilityHolder;
  // Adds a holder that holds the main player from now on.
  template <class T>
  void Carry(NetworkBehaviourHolder<T>& holder) {
    _carried.push_back(
        [&holder](SceneObject* player) { holder.SetBehaviour(player ? player->Get<T>() : nullptr); });
    _carried.back()(Behaviour() ? &Behaviour()->GetObject() : nullptr);
  }

  // Called for each player object that appears or disappears on this client.
  void SetupSpawnedPlayer(SceneObject* player);
  void SetupUnspawnedPlayer(SceneObject* player);
  const std::vector<Ref<SceneObject>>& SpawnedPlayers() const { return _spawnedPlayers; }
  // Makes a player the main one as soon as it has started.
  void SetupAnyPlayer(SceneObject* player);

private:
  GameNetworkBehaviour::Handler WhenStarted();
  void OnPlayerStarted(SceneObject& player);
  void OnPlayerUnspawned();

  World& _world;
  std::vector<std::function<void(SceneObject*)>> _carried;
  std::vector<Ref<SceneObject>> _spawnedPlayers;
  Lifetime _lifetime;
};

}  // namespace Skelder
