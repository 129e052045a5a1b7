#include "match/MatchMaker.h"

#include <algorithm>

#include "characters/PlayerController.h"
#include "engine/World.h"
#include "match/MatchSpawner.h"
#include "match/PhysicsHelper.h"
#include "match/PlayersCollection.h"

namespace Skelder {

size_t Lobby::WantedPlaces(Ticks toStart) const {
  const auto places = static_cast<int64_t>(TeamSize * MaxTeams);
  const int64_t filled = Length.Count - std::max<int64_t>((toStart - LastPart).Count, 0);
  return static_cast<size_t>(std::max<int64_t>(0, filled * places / Length.Count));
}

size_t Lobby::CountMembers(const std::string& team) const {
  return static_cast<size_t>(
      std::ranges::count_if(Places, [&](const Place& place) { return place.Team == team; }));
}

bool Lobby::IsBotTeam(const std::string& team) const {
  return std::ranges::all_of(Places, [&](const Place& place) { return place.Team != team || place.IsBot; });
}

std::vector<std::string> Lobby::Teams() const {
  std::vector<std::string> teams;
  for (const Place& place : Places)
    if (std::ranges::find(teams, place.Team) == teams.end()) teams.push_back(place.Team);
  return teams;
}

std::optional<size_t> Lobby::FindBotToReplace(const std::string& team) const {
  auto firstBot = [&](auto&& fits) -> std::optional<size_t> {
    for (size_t i = 0; i < Places.size(); i++)
      if (Places[i].IsBot && fits(Places[i])) return i;
    return std::nullopt;
  };
  auto anyBot = [](const Place&) { return true; };
  auto ofBotTeam = [&](const Place& place) { return IsBotTeam(place.Team); };
  const size_t members = CountMembers(team);
  if (members >= TeamSize) return firstBot([&](const Place& place) { return place.Team == team; });
  const bool isFull = Places.size() >= TeamSize * MaxTeams || (members == 0 && Teams().size() >= MaxTeams);
  if (!isFull) return std::nullopt;
  auto bot = firstBot(ofBotTeam);
  return bot || Places.size() < TeamSize * MaxTeams ? bot : firstBot(anyBot);
}

std::optional<std::string> Lobby::FindTeamForBot() const {
  const auto teams = Teams();
  if (teams.size() < MaxTeams) return "";
  std::optional<std::string> withRoom;
  for (const std::string& team : teams) {
    if (CountMembers(team) >= TeamSize) continue;
    if (IsBotTeam(team)) return team;
    withRoom = team;
  }
  return withRoom;
}

Lobby MatchMaker::Describe() const {
  Lobby lobby{{}, _teamSize, _maxTeams};
  for (const Ref<SceneObject>& player : _matchMakingPlayers) {
    auto* controller = player->Get<PlayerController>();
    lobby.Places.push_back({controller->PlayerProfile().TeamId, controller->IsBot()});
  }
  return lobby;
}

void MatchMaker::AddPlayer(SceneObject& player) {
  std::erase(_matchMakingPlayers, nullptr);
  const Lobby lobby = Describe();
  const std::string& team = player.Get<PlayerController>()->PlayerProfile().TeamId;
  const auto replaced = lobby.FindBotToReplace(team);
  if (!replaced) {
    _matchMakingPlayers.push_back(&player);
    return;
  }
  SceneObject& bot = *_matchMakingPlayers[*replaced];
  const std::string& botsTeam = lobby.Places[*replaced].Team;
  player.SetPosition(bot.Position());
  // If the replaced bot had only bots as team-mates, they join the player's team.
  if (lobby.CountMembers(team) == 0 && lobby.IsBotTeam(botsTeam)) {
    for (size_t i = 0; i < lobby.Places.size(); i++)
      if (lobby.Places[i].Team == botsTeam)
        _matchMakingPlayers[i]->Get<PlayerController>()->UpdateTeamId(team);
  }
  _matchMakingPlayers[*replaced] = &player;
  bot.GetWorld().Destroy(&bot);
}

void MatchMaker::Update(Ticks toStart) {
  std::erase(_matchMakingPlayers, nullptr);
  const Lobby rules{{}, _teamSize, _maxTeams};
  const size_t places = _teamSize * _maxTeams, wanted = rules.WantedPlaces(toStart);
  if (_matchMakingPlayers.size() >= places) return;
  Random& random = _world.Simulation;
  // Bots join in small groups, as people do.
  constexpr int32_t mostAtOnce = 3;
  constexpr float unexpected = 0.0035f;
  while (_matchMakingPlayers.size() < wanted) {
    for (int32_t group = random.Range(1, mostAtOnce + 1); group > 0 && _matchMakingPlayers.size() < places;
         group--)
      if (!AddRandomBot()) return;
  }
  if (_matchMakingPlayers.size() < places && random.Value() < unexpected) AddRandomBot();
}

bool MatchMaker::AddRandomBot() {
  constexpr float nearTeam = 10;
  const auto team = Describe().FindTeamForBot();
  if (!team) return false;
  BotWish wish{_players.AverageMatchPlayerTrophies(), _players.AverageMatchCharTrophies(), *team, {}};
  if (!team->empty()) {
    Vec3 sum;
    float members = 0;
    for (const Ref<SceneObject>& player : _matchMakingPlayers) {
      if (player->Get<PlayerController>()->PlayerProfile().TeamId != *team) continue;
      sum += player->Position();
      members++;
    }
    const Vec3 centre{sum.x / members, 0, sum.z / members};
    wish.Place = PhysicsHelper::GetRandomPointInPlane(_world, centre, nearTeam);
  }
  SceneObject* bot = _spawner.SpawnBot(wish);
  if (!bot) return false;
  LogInfo((team->empty() ? "CREATE BOT TEAM - " : "ADDING BOT IN TEAM - ") +
          bot->Get<PlayerController>()->PlayerProfile().TeamId);
  _matchMakingPlayers.push_back(bot);
  return true;
}

}  // namespace Skelder
