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

// Tells the network how this client makes its copy of each kind of spawned object, and what it adds to it. In
// a match inside the client the same is added to the server's own objects.
class MatchSpawnerClient {
public:
  using ObjectSetup = std::function<void(SceneObject&)>;

  MatchSpawnerClient(World& world, MainPlayerHolder& mainPlayer) : _world(world), _mainPlayer(mainPlayer) {}
  ~MatchSpawnerClient();  // the next match has another
  MatchSpawnerClient(const MatchSpawnerClient&) = delete;

  // For screens: what comes and goes on this client
  SpectatorHolder Spectator;
  LandingPositionHolder LandingPosition;

  // Pictures and sounds are added only while this is set.
  bool EnabledRenderers = true;
  // Lets an object of that template be seen and heard; from whoever draws the match.
  std::function<void(const std::string& name, SceneObject& object)> Presentation;

  // Once a match, before its objects arrive.
  void RegisterSpawnablePrefabs(const CharactersConfigObject& characters);
  void RegisterPlayerControllerPrefab(const CharacterObject& character);

  struct Registration {
    std::function<SceneObject&(Vec3 position)> Make;  // none takes the template itself
    ObjectSetup Logic;
    ObjectSetup Presentation;
    std::function<void(SceneObject&)> Unspawn;  // none destroys it
  };
  void RegisterPrefab(const std::string& name, Registration registration);

private:
  void InjectMainPlayer(SceneObject& object);

  World& _world;
  MainPlayerHolder& _mainPlayer;
};

}  // namespace Skelder
