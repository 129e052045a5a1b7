#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Template.h"

namespace Skelder {

class GameConfig;
class PlayerProfile;

// The kinds of objects that the match puts on the network.
enum class GameNetworkPrefabType : uint8_t {
  MatchNetworkReferee,
  MatchNetworkRefereeLocal,
  PlayerController,  // registered like the others; players are made from their characters' own templates
  ProjectileController,
  TimeBombInflictDamageController,
  TimeBombMolotovController,
  RedZoneController,
  DroppableController,
  SpectatorController,
  LandingPositionController,
  BoomerangController,
  TrapController,
  DestructibleBox,
  FireAreaDamageController,
  BombProjectileController,
  EggLandmineController,
  MovementSyncController,
  GrassBiteController,
  BarrelController,
};
constexpr int GameNetworkPrefabTypeCount = 19;

// Makes the match's objects from the templates in content/objects/. Each comes where its template puts it.
class GameObjectFactory {
public:
  // In the tutorial's two matches against bots, players take half the damage.
  GameObjectFactory(World& world, const GameConfig& config, bool isTutorialBotMatch = false)
      : _world(world), _config(config), _isTutorialBotMatch(isTutorialBotMatch) {}

  const GameConfig& Config() const { return _config; }

  // The template of a kind; "" for a value that is none.
  static std::string_view GetNetworkPrefabFromType(GameNetworkPrefabType type);
  SceneObject& CreateNetworkObject(GameNetworkPrefabType type, Vec3 position = {}, Quat rotation = {});

  // Any other template: marker sets ("BarrelPoints"), whose reader usually destroys them again, renderers and
  // views. Throws ContentError when there is none, or when it lacks the component that is asked for.
  SceneObject& Create(const std::string& name, SceneObject* parent = nullptr);
  template <class T>
  T& Create(const std::string& name, SceneObject* parent = nullptr) {
    SceneObject& object = Create(name, parent);
    if (T* component = object.Get<T>()) return *component;
    _world.Destroy(&object);
    throw ContentError("objects/" + name + ".json: expected a " + std::string(TypeName<T>()));
  }

  // The places that a marker set names: all below its root.
  std::vector<Vec3> TakeMarkers(const std::string& name);

  // A real player, not yet on the network. One whose character isn't known plays another.
  SceneObject& CreateLobbyPlayer(PlayerProfile profile, Vec3 position);

private:
  World& _world;
  const GameConfig& _config;
  const bool _isTutorialBotMatch;
};

}  // namespace Skelder
