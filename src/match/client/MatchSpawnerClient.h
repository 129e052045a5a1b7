#pragma once

#include <functional>
#include <string>

#include "engine/net/Network.h"
#include "match/LandingController.h"
#include "match/PlayerSpectatorController.h"

namespace Skelder {

struct CharacterObject;
struct CharactersConfigObject;
class MainPlayerHolder;

// Tells the network how this client creates its copy of each kind of spawned object, and which components it
// adds. In a match inside the client, the components are added to the server's own objects.
class MatchSpawnerClient {
public:
  using ObjectSetup = std::function<void(SceneObject&)>;

  MatchSpawnerClient(World& world, MainPlayerHolder& mainPlayer) : _world(world), _mainPlayer(mainPlayer) {}
  ~MatchSpawnerClient();  // unregisters everything, because the next match has its own spawner
  MatchSpawnerClient(const MatchSpawnerClient&) = delete;

  // Screens watch the match's objects through these holders.
  SpectatorHolder Spectator;
  LandingPositionHolder LandingPosition;

  // If false, objects get no pictures and sounds.
  bool EnabledRenderers = true;
  // Adds pictures and sounds to an object of this template. Set by the code that draws the match.
  std::function<void(const std::string& name, SceneObject& object)> Presentation;

  // Called once for each match, before its objects arrive.
  void RegisterSpawnablePrefabs(const CharactersConfigObject& characters);
  void RegisterPlayerControllerPrefab(const CharacterObject& character);

  struct Registration {
    std::function<SceneObject&(Vec3 position)> Make;  // if empty, the template is created unchanged
    ObjectSetup Logic;
    ObjectSetup Presentation;
    std::function<void(SceneObject&)> Unspawn;  // if empty, the object is destroyed
  };
  void RegisterPrefab(const std::string& name, Registration registration);

private:
  void InjectMainPlayer(SceneObject& object);

  World& _world;
  MainPlayerHolder& _mainPlayer;
};

}  // namespace Skelder
