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

// On a character's template: how far the camera shows while this player is followed.
class CameraModifier final : public Component {
public:
  float Range = 0;
  static constexpr auto Fields = FieldList(Field("Range", &CameraModifier::Range));
};

class MainPlayerHolder;

// For whoever needs the main player, in the arena or on a spawned player.
class IMainPlayerDependencyInjector {
public:
  virtual ~IMainPlayerDependencyInjector() = default;
  virtual void SetupMainPlayerHolder(MainPlayerHolder& holder) = 0;
};

// The player that this client shows the match for: its own, or the one that it watches. The holders that it
// carries follow it.
class MainPlayerHolder final : public NetworkBehaviourHolder<PlayerController> {
public:
  explicit MainPlayerHolder(World& world, IAnalytics* analytics = nullptr);

  GameInputHolder InputHolder;
  GameInventoryHolder InventoryHolder;
  Skelder::TeamInputHolder TeamInputHolder;
  GameVisibilityHolder VisibilityHolder;
  // Lets a further holder follow the main player, from now on.
  template <class T>
  void Carry(NetworkBehaviourHolder<T>& holder) {
    _carried.push_back(
        [&holder](SceneObject* player) { holder.SetBehaviour(player ? player->Get<T>() : nullptr); });
    _carried.back()(Behaviour() ? &Behaviour()->GetObject() : nullptr);
  }

  // Every player object that comes and goes on this client.
  void SetupSpawnedPlayer(SceneObject* player);
  void SetupUnspawnedPlayer(SceneObject* player);
  const std::vector<Ref<SceneObject>>& SpawnedPlayers() const { return _spawnedPlayers; }
  // Makes any player the main one, once it has started.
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
