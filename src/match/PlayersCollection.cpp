#include "match/PlayersCollection.h"

#include <algorithm>

#include "characters/PlayerController.h"

namespace Skelder {

namespace {
const PlayerProfile& ProfileOf(const SceneObject& player) {
  if (auto* controller = player.Get<PlayerController>()) return controller->PlayerProfile();
  throw std::logic_error(player.Name + " is no player: it has no PlayerController");
}

// Averages the scores of each team. The teams are in the order of their first player.
class ScoresByTeam {
public:
  void Add(const PlayerProfile& profile) {
    auto found = std::find_if(_teams.begin(), _teams.end(),
                              [&](const Team& team) { return team.Id == profile.TeamId; });
    if (found == _teams.end()) found = _teams.insert(_teams.end(), {profile.TeamId, 0, 0});
    found->Sum += profile.CharScore;
    found->Count++;
  }
  std::vector<int32_t> Averages() const {
    std::vector<int32_t> averages;
    for (const Team& team : _teams) averages.push_back(static_cast<int32_t>(team.Sum / team.Count));
    return averages;
  }

private:
  struct Team {
    std::string Id;
    int64_t Sum, Count;
  };
  std::vector<Team> _teams;
};
}  // namespace

void PlayersCollection::AddPlayerInGame(SceneObject& player, NetworkConnection* connection) {
  const PlayerProfile& profile = ProfileOf(player);
  if (connection) {
    RealPlayersPool.AddPlayerWithConnection(player, profile.PlayerId, connection);
  } else {
    BotsInGame.push_back(&player);
  }
  AllInGamePlayers.push_back(&player);
  _teamManager.AddPlayer(profile.TeamId, player.Get<PlayerController>()->NetId());
}

bool PlayersCollection::RemovePlayer(SceneObject& player) {
  auto* controller = player.Get<PlayerController>();
  bool wasThere = controller && controller->IsBot() ? std::erase(BotsInGame, &player) > 0
                                                    : RealPlayersPool.RemovePlayer(player);
  wasThere &= std::erase(AllInGamePlayers, &player) > 0;
  wasThere &= controller && _teamManager.RemovePlayer(controller->NetId());
  return wasThere;
}

void PlayersCollection::OnPlayerDied(SceneObject& player) {
  _dead.push_back(ProfileOf(player));
}

void PlayersCollection::ClientReconnection(const std::string& id, NetworkConnection& connection) {
  bool isSpectator = IsSpectator(id);
  Ref<NetworkConnection> before =
      isSpectator ? SpectatorsPool.GetConnectionById(id) : RealPlayersPool.GetConnectionById(id);
  // The client acts through the object whose connection is replaced last: a spectator, if there is one.
  if (RealPlayersPool.HasPlayerInPool(id)) RealPlayersPool.ReplaceConnection(id, connection);
  if (isSpectator) SpectatorsPool.ReplaceConnection(id, connection);
  if (before && before != &connection) before->Disconnect();
}

NetworkConnection* PlayersCollection::GetConnectReady(const std::string& id) const {
  NetworkConnection* connection = IsSpectator(id) ? SpectatorsPool.GetConnectionById(id)
                                  : RealPlayersPool.HasPlayerInPool(id)
                                      ? RealPlayersPool.GetConnectionById(id)
                                      : nullptr;
  return NetworkConnection::IsReady(connection) ? connection : nullptr;
}

void PlayersCollection::ReplacePlayerBySpectator(SceneObject& spectator, SceneObject& player) {
  SpectatorsPool.AddPlayerWithConnection(spectator, ProfileOf(player).PlayerId,
                                         player.Get<PlayerController>()->ConnectionToClient());
}

PlayersCollection::TeamScores PlayersCollection::CalcPlayerListScoreOnDeath(const std::string& teamId) const {
  ScoresByTeam alive, dead;
  for (const Ref<SceneObject>& player : AllInGamePlayers)
    if (player && ProfileOf(*player).TeamId != teamId) alive.Add(ProfileOf(*player));
  for (auto profile = _dead.rbegin(); profile != _dead.rend(); ++profile)
    if (profile->TeamId != teamId) dead.Add(*profile);
  return {alive.Averages(), dead.Averages()};
}

std::vector<std::string> PlayersCollection::GetTeamChars(const std::string& teamId) const {
  std::vector<std::string> characters;
  for (const Ref<SceneObject>& player : AllInGamePlayers)
    if (player && ProfileOf(*player).TeamId == teamId) characters.push_back(ProfileOf(*player).CharacterKey);
  for (const PlayerProfile& profile : _dead)
    if (profile.TeamId == teamId) characters.push_back(profile.CharacterKey);
  return characters;
}

int32_t PlayersCollection::Average(int32_t PlayerProfile::*trophies) const {
  int64_t sum = 0, count = 0;
  for (const auto& entry : RealPlayersPool.GetPlayers()) {
    if (!entry.Player) continue;
    sum += ProfileOf(*entry.Player).*trophies;
    count++;
  }
  return count ? static_cast<int32_t>(sum / count) : TrophiesWithoutPeople;
}

}  // namespace Skelder
