#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Ref.h"
#include "engine/Tick.h"

namespace Skelder {

class IMatchSpawner;
class PlayersCollection;
class SceneObject;
class World;

// The players of a lobby, in the order in which they joined, and its limits.
struct Lobby {
  struct Place {
    std::string Team;
    bool IsBot = false;
  };
  // How long a lobby lasts. No player can join in its last part, and every place is taken then.
  static constexpr Ticks Length{1200}, LastPart{400};
  std::vector<Place> Places;
  size_t TeamSize = 1, MaxTeams = 1;

  // How many places should be taken this long before the start: a third when the lobby opens, and all of them
  // in the last part.
  size_t WantedPlaces(Ticks toStart) const;
  // Returns the bot that must make room for a new player of `team`. Returns nothing if there is room, or if
  // no bot is left.
  std::optional<size_t> FindBotToReplace(const std::string& team) const;
  // Returns the team that the next bot should join, or "" if it should found a new team. Returns nothing if
  // the lobby is full.
  std::optional<std::string> FindTeamForBot() const;

  // True if no human plays in this team.
  bool IsBotTeam(const std::string& team) const;
  size_t CountMembers(const std::string& team) const;
  std::vector<std::string> Teams() const;  // without repetitions
};

// Fills the lobby with bots during the countdown, and removes a bot when a human player needs its place.
class MatchMaker {
public:
  MatchMaker(World& world, IMatchSpawner& spawner, PlayersCollection& players)
      : _world(world), _spawner(spawner), _players(players) {}

  void SetRules(size_t teamSize, size_t maxTeams) { _teamSize = teamSize, _maxTeams = maxTeams; }
  // Adds a player that hasn't been spawned on the network yet, and destroys the bot that it replaces.
  void AddPlayer(SceneObject& player);
  void Update(Ticks toStart);

  // Humans and bots.
  const std::vector<Ref<SceneObject>>& MatchMakingPlayers() const { return _matchMakingPlayers; }

private:
  Lobby Describe() const;
  bool AddRandomBot();

  World& _world;
  IMatchSpawner& _spawner;
  PlayersCollection& _players;
  size_t _teamSize = 1, _maxTeams = 1;
  std::vector<Ref<SceneObject>> _matchMakingPlayers;
};

}  // namespace Skelder
