#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Template.h"

namespace Skelder {

class GameConfig;
class PlayerProfile;

// The kinds of objects that the match spawns on the network.
enum class GameNetworkPrefabType : uint8_t {
  MatchNetworkReferee,
  MatchNetworkRefereeLocal,
  PlayerController,  // players are made from the template of their character instead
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

// Creates the match's objects from the templates in content/objects/, at the place that the template names.
class GameObjectFactory {
public:
  // In the two tutorial matches against bots, players take half the damage.
  GameObjectFactory(World& world, const GameConfig& config, bool isTutorialBotMatch = false)
      : _world(world), _config(config), _isTutorialBotMatch(isTutorialBotMatch) {}

  const GameConfig& Config() const { return _config; }

  // Returns the name of the template for a kind, or "" for an unknown value.
  static std::string_view GetNetworkPrefabFromType(GameNetworkPrefabType type);
  SceneObject& CreateNetworkObject(GameNetworkPrefabType type, Vec3 position = {}, Quat rotation = {});

  // Creates an object from any other template, such as a marker set ("BarrelPoints"), a renderer or a view.
  // Throws ContentError if the template doesn't exist or lacks the component `T`.
  SceneObject& Create(const std::string& name, SceneObject* parent = nullptr);
  template <class T>
  T& Create(const std::string& name, SceneObject* parent = nullptr) {
    SceneObject& object = Create(name, parent);
    if (T* component = object.Get<T>()) return *component;
    _world.Destroy(&object);
    throw ContentError("objects/" + name + ".json: expected a " + std::string(TypeName<T>()));
  }

  // Returns the positions in a marker set: those of all objects below its root.
  std::vector<Vec3> TakeMarkers(const std::string& name);

  // Creates the object of a human player, without spawning it on the network. An unknown character is
  // replaced by a known one.
  SceneObject& CreateLobbyPlayer(PlayerProfile profile, Vec3 position);

private:
  World& _world;
  const GameConfig& _config;
  const bool _isTutorialBotMatch;
};

}  // namespace Skelder
