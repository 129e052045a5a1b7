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

// Who is in a lobby, in the order of coming, and how many fit in.
struct Lobby {
  struct Place {
    std::string Team;
    bool IsBot = false;
  };
  std::vector<Place> Places;
  size_t TeamSize = 1, MaxTeams = 1;

  // How many places are to be taken so long before the start: a third when the lobby opens, all of them from
  // 400 ticks on.
  size_t WantedPlaces(Ticks toStart) const;
  // The bot that has to go when one more player of `team` comes; none while there is room, or when there are
  // only people.
  std::optional<size_t> FindBotToReplace(const std::string& team) const;
  // Where one more bot belongs: "" is a team of its own; none when everything is full.
  std::optional<std::string> FindTeamForBot() const;

  // A team in which no human plays.
  bool IsBotTeam(const std::string& team) const;
  size_t CountMembers(const std::string& team) const;
  std::vector<std::string> Teams() const;  // each once
};

// Fills the lobby with bots while it counts down, and makes room for each player who joins.
class MatchMaker {
public:
  MatchMaker(World& world, IMatchSpawner& spawner, PlayersCollection& players)
      : _world(world), _spawner(spawner), _players(players) {}

  void SetRules(size_t teamSize, size_t maxTeams) { _teamSize = teamSize, _maxTeams = maxTeams; }
  // A player that isn't on the network yet: it takes the place of the bot that goes.
  void AddPlayer(SceneObject& player);
  void Update(Ticks toStart);

  // People and bots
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
