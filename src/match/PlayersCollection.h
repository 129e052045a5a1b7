#pragma once

#include <string>
#include <vector>

#include "characters/PlayerProfile.h"
#include "match/PlayersPoolManager.h"
#include "match/TeamManager.h"

namespace Skelder {

// Who takes part in the match, as the server knows it.
class PlayersCollection {
public:
  using Objects = std::vector<Ref<SceneObject>>;

  PlayersCollection(World& world, TeamManager& teamManager)
      : RealPlayersPool(world), SpectatorsPool(world), _teamManager(teamManager) {}

  PlayersPoolManager RealPlayersPool;
  // The spectator objects of the downed and dead, under their player's id and connection.
  PlayersPoolManager SpectatorsPool;
  Objects AllInGamePlayers;  // people and bots
  Objects BotsInGame;
  Objects GuardsInGame;

  size_t RealPlayersInGameCount() const { return RealPlayersPool.Count(); }
  size_t BotsInGameCount() const { return BotsInGame.size(); }

  // Without a connection it is a bot, which has been spawned already.
  void AddPlayerInGame(SceneObject& player, NetworkConnection* connection);
  // False when it was missing anywhere.
  bool RemovePlayer(SceneObject& player);
  void OnPlayerDied(SceneObject& player);
  void AddGuard(SceneObject& guard) { GuardsInGame.push_back(&guard); }
  void RemoveGuard(SceneObject& guard) { std::erase(GuardsInGame, &guard); }

  bool IsPlayerConnected(const std::string& id) const {
    return RealPlayersPool.HasPlayerInPool(id) || IsSpectator(id);
  }
  bool IsSpectator(const std::string& id) const { return SpectatorsPool.HasPlayerInPool(id); }
  bool IsRealPlayer(const NetworkConnection& connection) const {
    return RealPlayersPool.HasPlayerInPool(connection);
  }
  // A player has come back: the downed and dead to their spectator, others to their object. The connection
  // from which they came before ends.
  void ClientReconnection(const std::string& id, NetworkConnection& connection);
  // Where to reach a player now; null when that isn't possible.
  NetworkConnection* GetConnectReady(const std::string& id) const;

  void ReplacePlayerBySpectator(SceneObject& spectator, SceneObject& player);
  void RemoveSpectator(SceneObject& spectator) { SpectatorsPool.RemovePlayer(spectator); }

  // Average character trophies of every other team: of those in play, and of the dead, the last to die first.
  // A team with both stands in both.
  struct TeamScores {
    std::vector<int32_t> Alive, Dead;
  };
  TeamScores CalcPlayerListScoreOnDeath(const std::string& teamId) const;
  // The characters of a team, the living first.
  std::vector<std::string> GetTeamChars(const std::string& teamId) const;
  // Of the people in play; 0 without any.
  int32_t AverageMatchCharTrophies() const { return Average(&PlayerProfile::CharScore); }
  int32_t AverageMatchPlayerTrophies() const { return Average(&PlayerProfile::Score); }
  int32_t TrophiesWithoutPeople = 0;  // the averages while only bots play

private:
  int32_t Average(int32_t PlayerProfile::*trophies) const;

  TeamManager& _teamManager;
  std::vector<PlayerProfile> _dead;  // in the order of death
};

}  // namespace Skelder
