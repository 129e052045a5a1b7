#pragma once

#include <string>
#include <vector>

#include "characters/PlayerProfile.h"
#include "match/PlayersPoolManager.h"
#include "match/TeamManager.h"

namespace Skelder {

// The players, bots and guards of the match on the server.
class PlayersCollection {
public:
  using Objects = std::vector<Ref<SceneObject>>;

  PlayersCollection(World& world, TeamManager& teamManager)
      : RealPlayersPool(world), SpectatorsPool(world), _teamManager(teamManager) {}

  PlayersPoolManager RealPlayersPool;
  // The objects through which knocked-down and dead players watch, by player id and connection.
  PlayersPoolManager SpectatorsPool;
  Objects AllInGamePlayers;  // humans and bots
  Objects BotsInGame;
  Objects GuardsInGame;

  size_t RealPlayersInGameCount() const { return RealPlayersPool.Count(); }
  size_t BotsInGameCount() const { return BotsInGame.size(); }

  // A player without a connection is a bot, which is spawned already.
  void AddPlayerInGame(SceneObject& player, NetworkConnection* connection);
  // Returns false if the player was missing from any of the lists.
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
  // Gives a returning player its object, or its spectator if it is down or dead. Its previous connection is
  // closed.
  void ClientReconnection(const std::string& id, NetworkConnection& connection);
  // Returns the connection of a player, or null if nothing can be sent to it now.
  NetworkConnection* GetConnectReady(const std::string& id) const;

  void ReplacePlayerBySpectator(SceneObject& spectator, SceneObject& player);
  void RemoveSpectator(SceneObject& spectator) { SpectatorsPool.RemovePlayer(spectator); }

  // The average character trophies of each other team: of its living players in `Alive`, and of its dead ones
  // in `Dead`, beginning with the last to die. A team can be in both.
  struct TeamScores {
    std::vector<int32_t> Alive, Dead;
  };
  TeamScores CalcPlayerListScoreOnDeath(const std::string& teamId) const;
  // Returns the characters of a team, the living ones first.
  std::vector<std::string> GetTeamChars(const std::string& teamId) const;
  // The average of the humans in play, or `TrophiesWithoutPeople` if there are none.
  int32_t AverageMatchCharTrophies() const { return Average(&PlayerProfile::CharScore); }
  int32_t AverageMatchPlayerTrophies() const { return Average(&PlayerProfile::Score); }
  int32_t TrophiesWithoutPeople = 0;  // used instead of the averages if only bots play

private:
  int32_t Average(int32_t PlayerProfile::*trophies) const;

  TeamManager& _teamManager;
  std::vector<PlayerProfile> _dead;  // in the order of their deaths
};

}  // namespace Skelder
