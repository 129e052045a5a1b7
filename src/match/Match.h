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

// How the kinds of matches differ.
struct MatchKind {
  std::string_view Arena;
  // Empty if the match server brings the referee.
  std::optional<GameNetworkPrefabType> Referee;
  // Empty if the server's room decides on the rules.
  std::optional<GameMode> Rules;

  // With `simulateBots`, a match on the device plays all bots at all times, and not only those near the
  // player.
  static MatchKind Of(MatchType type, bool simulateBots);
};

// A match, from loading its arena to taking it down. The destructor cleans up a match at any stage.
// ClientMatch adds what only clients have. A world has at most one match at a time.
class Match {
public:
  struct Setup {
    MatchType Type = MatchType::Server;
    std::shared_ptr<GameConfig> Config;
    // A client has a Client, a server has a Server, and a match inside the client has both. The server is
    // already running.
    std::shared_ptr<GameNetworkClient> Client;
    std::shared_ptr<GameNetworkServer> Server;
    bool SimulateBots = true;
    bool CheatsEnabled = false;
    bool IsFirstTutorialMatch = false;
    ChestPointsRule ChestPoints;  // without it, nobody gets chest points
    ItemEffects Items;            // without it, loadout items have no effect
  };
  // Starts loading the arena. Throws std::logic_error if the world's last match still exists.
  Match(World& world, const Setup& setup);
  // Must not be called during a step of the match.
  virtual ~Match();
  Match(const Match&) = delete;

  World& GetWorld() const { return _world; }
  const std::shared_ptr<const TemplateLibrary::SceneLoading>& Loading() const { return _arena; }
  // The arena is loaded, and players can join.
  bool IsOpen() const { return _isOpen; }
  // The server has shut the match down. Its owner may destroy it after the current step.
  bool IsOver() const { return _isOver; }
  // Why loading the arena failed, or "".
  const std::string& Error() const { return _arena->Error; }

  const std::shared_ptr<MatchRefereeHolder> RefereeHolder;
  MatchReferee* Referee() const { return RefereeHolder->MatchReferee(); }
  Skelder::RedZoneHolder& RedZoneHolder;  // a service of the world for as long as the match exists

protected:
  // Called when the arena is loaded and before anything is spawned.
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
