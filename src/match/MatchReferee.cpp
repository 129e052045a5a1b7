#include "match/MatchReferee.h"

#include <algorithm>

#include "core/GameConfig.h"
#include "net/NetworkProximityController.h"
#include "protocol/get_player_profile_answer.pb.h"

namespace Skelder {

namespace {
constexpr Ticks LobbyTicks(1200);
}

void MatchReferee::AwakeCallback() {
  if (auto config = Core().Match.GameConfig) TeamManager.SetTeamSize(config->RoomSize());
  _playersCollection = std::make_unique<Skelder::PlayersCollection>(GetWorld(), TeamManager);
}

void MatchReferee::SetupServer(IMatchSpawner& spawner) {
  if (!OnServer()) return;
  _spawnerServer = &spawner;
}

void MatchReferee::StartServerCallback() {
  _networkServer = Core().Match.Server;
  if (!_networkServer) return;
  _playerReady = _networkServer->PlayerReadyHandler.Connect(
      [this](const std::string& id, const std::string& token, const std::string& teamId,
             NetworkConnection& connection) { OnPlayerReady(id, token, teamId, connection); });
}

void MatchReferee::StartClientCallback() {
  if (_startTimeStruct->startTime > 0) OnChangeStartTime(_startTimeStruct);
}

// Observers

void MatchReferee::AddObserver(IMatchRefereeObserver& observer) {
  if (std::find(_observers.begin(), _observers.end(), &observer) == _observers.end())
    _observers.push_back(&observer);
}

template <class... Params, class... Args>
void MatchReferee::Notify(void (IMatchRefereeObserver::*call)(Params...), const Args&... args) {
  for (IMatchRefereeObserver* observer : std::vector(_observers))
    if (std::find(_observers.begin(), _observers.end(), observer) != _observers.end())
      Guarded([&] { (observer->*call)(args...); });
}

void MatchReferee::NotifyChangeState(MatchState oldState, MatchState newState, bool isServer) {
  Notify(&IMatchRefereeObserver::OnMatchStateChange, oldState, newState, isServer);
}

// Joining

void MatchReferee::OnPlayerReady(const std::string& id, const std::string& token, const std::string& teamId,
                                 NetworkConnection& connection) {
  if (!_networkServer || !_networkServer->IsActive() || connection.Player()) return;
  if (std::find(_joining.begin(), _joining.end(), &connection) != _joining.end()) return;
  if (!MayJoin(id)) return _networkServer->Refuse(connection);
  if (auto known = _tokens.find(id); known != _tokens.end() && _playersCollection->IsPlayerConnected(id)) {
    const bool isBack = known->second == TokenSeal::HashOf(token) &&
                        Guarded([&] { _playersCollection->ClientReconnection(id, connection); });
    if (isBack) return;
    LogWarning("Somebody wants to come back as the player " + id + " and is refused");
    return _networkServer->Refuse(connection);
  }
  _joining.push_back(&connection);
  StartRoutine(LetIn(id, token, teamId, &connection));
}

Routine MatchReferee::LetIn(std::string id, std::string token, std::string teamId,
                            Ref<NetworkConnection> connection) {
  auto server = _networkServer;
  GameNetworkServer::Profile profile = co_await server->RequestPlayerProfile(token);
  std::erase(_joining, connection);
  std::erase(_joining, nullptr);
  // Much may have happened meanwhile.
  if (!connection || !connection->IsOpen() || !server->IsActive()) co_return;
  bool isIn =
      profile && profile->id() == id && MayJoin(id) && Guarded([&] { Join(*profile, teamId, *connection); });
  if (!isIn) {
    server->Refuse(*connection);
  } else {
    _tokens[id] = TokenSeal::HashOf(token);
  }
}

// Until the match has started; afterwards only those who have been in it.
bool MatchReferee::MayJoin(const std::string& id) const {
  return _playersCollection->IsPlayerConnected(id) || (!Skelder::HasStarted(_state) && _spawnerServer);
}

void MatchReferee::Join(const protos::GetPlayerProfileAnswer& profile, const std::string& teamId,
                        NetworkConnection& connection) {
  if (_playersCollection->IsPlayerConnected(profile.id()))
    return _playersCollection->ClientReconnection(profile.id(), connection);
  if (_state == MatchState::PreLobby) OnFirstPlayerConnects();
  protos::GetPlayerProfileAnswer inTeam = profile;
  inTeam.set_teamid(teamId);
  AddPlayer(_spawnerServer->SpawnRealPlayer(inTeam), &connection);
}

void MatchReferee::OnFirstPlayerConnects() {
  GameLoop& loop = *Core().GameLoop;
  loop.StartLoop();
  _state = MatchState::Lobby;
  _ticksForNextState = IsLocalMatch(_matchType) ? Ticks(0) : LobbyTicks;
  _startMatchTick = Tick() + _ticksForNextState;
  _startTimeStruct = MatchStartTimeStruct{_startMatchTick, loop.StartTime()};
  _spawnerServer->SpawnRedZone(_startMatchTick);
  NotifyChangeState(MatchState::PreLobby, MatchState::Lobby, true);
}

void MatchReferee::AddPlayer(SceneObject& player, NetworkConnection* connection) {
  _playersCollection->AddPlayerInGame(player, connection);
  // Team-mates always see each other.
  auto* identity = player.Get<NetworkIdentity>();
  auto* proximity = player.Get<NetworkProximityController>();
  for (SceneObject* mate : TeamManager.GetTeamObjects(identity->Id(), false)) {
    auto* other = mate->Get<NetworkProximityController>();
    if (mate == &player || !proximity || !other) continue;
    proximity->AddForcedObserver(mate->Get<NetworkIdentity>()->Id());
    other->AddForcedObserver(identity->Id());
  }
}

// Copies on the clients

void MatchReferee::OnChangeStartTime(const MatchStartTimeStruct& start) {
  if (!Core().GameLoop->IsInMatchTime(start.startTime))
    throw WireError("a match that began at no sound time");
  _startMatchTick = start.startMatchTick;
  Core().GameLoop->RefreshClientTick(start.startTime);
}

void MatchReferee::OnChangeState(MatchState state) {
  MatchState before = _state;
  if (before == state) return;
  NotifyChangeState(before, state, false);
  if (state == MatchState::Shutdown) Notify(&IMatchRefereeObserver::OnServerShutdown);
  if (state == MatchState::Running) Notify(&IMatchRefereeObserver::OnMatchStartRunning, false);
}

}  // namespace Skelder
