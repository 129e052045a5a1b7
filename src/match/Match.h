#pragma once

#include <memory>
#include <string>

#include "engine/Template.h"
#include "match/MatchRefereeHolder.h"
#include "match/MatchSpawnerServer.h"
#include "match/RedZoneHolder.h"
#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

class GameConfig;

// The differences between the kinds of matches.
struct MatchKind {
  std::string_view Arena;
  // None where the referee comes from a server.
  std::optional<GameNetworkPrefabType> Referee;
  // None leaves the rules to the room.
  std::optional<GameMode> Rules;

  // `simulateBots` plays a whole match on the device, instead of the player's surroundings only.
  static MatchKind Of(MatchType type, bool simulateBots);
};

// One match of a world, from its making to its end: the destructor takes down whatever stands by then. What
// only a client has, ClientMatch adds. A world has one match at a time.
class Match {
public:
  struct Setup {
    MatchType Type = MatchType::Server;
    std::shared_ptr<GameConfig> Config;
    // One of them, or both for a match inside the client. The server has been started.
    std::shared_ptr<GameNetworkClient> Client;
    std::shared_ptr<GameNetworkServer> Server;
    bool SimulateBots = true;
    bool CheatsEnabled = false;
    bool IsFirstTutorialMatch = false;
    ChestPointsRule ChestPoints;  // none gives none
    ItemEffects Items;            // none leaves the loadouts without effect
  };
  // Begins to load the arena. Throws std::logic_error while the last match of this world still stands.
  Match(World& world, const Setup& setup);
  // Not inside a step of the match.
  virtual ~Match();
  Match(const Match&) = delete;

  World& GetWorld() const { return _world; }
  const std::shared_ptr<const TemplateLibrary::SceneLoading>& Loading() const { return _arena; }
  // The arena is there, and players can come in.
  bool IsOpen() const { return _isOpen; }
  // The server has shut it down. Whoever made it may end it after the step.
  bool IsOver() const { return _isOver; }
  // Why the arena couldn't be loaded; "" when all is well.
  const std::string& Error() const { return _arena->Error; }

  const std::shared_ptr<MatchRefereeHolder> RefereeHolder;
  MatchReferee* Referee() const { return RefereeHolder->MatchReferee(); }
  Skelder::RedZoneHolder& RedZoneHolder;  // a service of the world while the match lasts

protected:
  // The arena is there, and nothing has been spawned yet.
  virtual void OnArenaReady() {}
  // For the destructors of derived classes, which have to go through it while they are whole.
  void End();

  World& _world;

private:
  Routine Begin();

  const MatchKind _kind;
  Scene& _home;  // the scene to which the world returns
  std::shared_ptr<const TemplateLibrary::SceneLoading> _arena;
  std::unique_ptr<MatchSpawnerServer> _spawnerServer;
  RoutineHandle _begin;
  bool _isOpen = false, _isOver = false, _hasEnded = false;
};

}  // namespace Skelder
