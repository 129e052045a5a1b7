#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <vector>

#include "match/MatchMaker.h"
#include "match/MatchRefereeObserver.h"
#include "match/MatchResults.h"
#include "match/MatchSpawner.h"
#include "match/MatchTypes.h"
#include "match/PlayersCollection.h"
#include "match/TeamManager.h"
#include "net/GameNetworkBehaviour.h"
#include "net/GameNetworkServer.h"

namespace Skelder {

// The tick at which the match starts, and when its clock started, in the time that server and clients share.
struct MatchStartTimeStruct {
  Tick startMatchTick;
  double startTime = 0;
  static constexpr auto Fields = FieldList(Field("startMatchTick", &MatchStartTimeStruct::startMatchTick),
                                           Field("startTime", &MatchStartTimeStruct::startTime));
};

// The client knows only a room's team size. This returns the matching mode.
constexpr GameMode GameModeOfTeamSize(uint32_t size) {
  return size == 2 ? GameMode::Duo : GameMode::Solo;
}

// Runs the match: the lobby from the first player on, the start, deaths, the end and the results. The server
// decides. Each client has a copy that informs the observers on that client.
class MatchReferee : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  MatchReferee() { RegisterSyncedObject(TeamManager); }

  Skelder::TeamManager TeamManager{*this};

  // Server and clients
  MatchState State() const { return _state; }
  Ticks TicksToStartMatch() const { return _startMatchTick - Tick(); }
  Ticks TicksSinceMatchStarted() const { return Tick() - _startMatchTick; }
  // In a match inside the client, observers hear each change of state twice: once from the server's side and
  // once from the client's.
  void AddObserver(IMatchRefereeObserver& observer);
  void RemoveObserver(IMatchRefereeObserver& observer) { std::erase(_observers, &observer); }
  void SetMatchType(MatchType type) { _matchType = type; }
  // Called when the server has shut the match down. This happens inside a step of the match, so the match
  // itself must only be destroyed after that step.
  std::function<void()> OnEndMatch;
  uint8_t ClientBotCount() const { return _clientBotCount; }  // client only: the number at the start
  uint8_t GuardsAlive() const { return _guardsAlive; }

  // Server only: the players
  void SetupServer(IMatchSpawner& spawner);
  // Called when the room has said how many players a team has.
  void UpdateRuleSet();
  Skelder::PlayersCollection& PlayersCollection() { return *_playersCollection; }
  const PlayersCollection::Objects& InGamePlayers() const { return _playersCollection->AllInGamePlayers; }
  const PlayersCollection::Objects& InGameGuards() const { return _playersCollection->GuardsInGame; }
  const std::vector<Ref<SceneObject>>& MatchMakingPlayers() const {
    return _matchMaker->MatchMakingPlayers();
  }
  // A player without a connection is a bot.
  void AddPlayer(SceneObject& player, NetworkConnection* connection);
  void AddGuard(SceneObject& guard);

  // Server only: shortcuts and forced ends. The lobby opens by itself when the first player joins. Then the
  // countdown runs and bots join.
  void OpenLobby();
  void StartImmediately();
  void ForceEndGameByOnboarding();
  void KillAllBots();  // guards too

protected:
  void AwakeCallback() override;
  void StartServerCallback() override;
  void StartClientCallback() override;
  void FixedUpdateLoop() override;
  virtual void StartMatch();

  MatchType _matchType = MatchType::None;

private:
  template <class... Params, class... Args>
  void Notify(void (IMatchRefereeObserver::*call)(Params...), const Args&... args);
  void ChangeState(MatchState state);

  // Joining. The match goes on while the backend looks up the player's profile.
  void OnPlayerReady(const std::string& id, const std::string& token, const std::string& teamId,
                     NetworkConnection& connection);
  Routine LetIn(std::string id, std::string token, std::string teamId, Ref<NetworkConnection> connection);
  bool MayJoin(const std::string& id) const;
  void Join(const protos::GetPlayerProfileAnswer& profile, const std::string& teamId,
            NetworkConnection& connection);
  void ComeBack(const std::string& id, NetworkConnection& connection);
  void BringUpToDate(SceneObject& player, NetworkConnection& connection);
  void TellAgain(const std::string& id, NetworkConnection& connection);
  // Sends the player the trophies that it would win or lose by dying now.
  void TellTrophies(const SceneObject& player, NetworkConnection* connection);
  void SetStartTick(Skelder::Tick tick);

  // From the lobby to the end
  void UpdateGameState();
  bool IsDeserted() const;
  void ValidateFinishMatch();
  void FinishMatch();
  void NotifyPlayersMatchFinished();

  // Deaths
  void OnGround(SceneObject& player, SceneObject* attacker);
  void OnRevive(SceneObject& player);
  void Died(SceneObject& player, SceneObject* attacker);
  void OnGuardDied(SceneObject& guard, SceneObject* attacker);
  void TakeOut(SceneObject& dead, SceneObject* attacker);
  void ReplacePlayerBySpectator(SceneObject& player, SceneObject* attacker);
  void NotifyPlayersSomeoneDies(SceneObject& dead, SceneObject* attacker);
  void NotifyPlayerAttackerInfo(SceneObject& player, SceneObject* attacker, int16_t trophiesDelta);
  // Sends a human player's result to the player and to the backend, and returns it.
  MatchEndedStruct NotifyPlayerMatchEnded(SceneObject& player, bool isWinner);
  int32_t TrophiesDeltaOf(const PlayerProfile& profile) const;
  SomeoneDiesDetailedStruct Describe(SceneObject& other) const;
  int32_t MaxPlayers() const;
  uint8_t TeamsCount() const { return static_cast<uint8_t>(TeamManager.GetAliveTeamsCount()); }
  uint8_t GuardsCount() const { return static_cast<uint8_t>(InGameGuards().size()); }

  // Copies on the clients
  void OnChangeStartTime(const MatchStartTimeStruct& start);
  void OnChangeState(MatchState state);
  void OnSyncNumBots(uint8_t bots) { _clientBotCount = bots; }
  void OnInitialData(const MatchInitialStruct& data) {
    Notify(&IMatchRefereeObserver::OnReceiveInitialData, data);
  }
  void OnSomeoneDies(const SomeoneDiesStruct& data) { Notify(&IMatchRefereeObserver::OnSomeoneDies, data); }
  void OnSomeoneDiesDetailed(const SomeoneDiesDetailedStruct& data) {
    Notify(&IMatchRefereeObserver::OnSomeoneDiesDetailed, data);
  }
  void OnLocalPlayerGround() { Notify(&IMatchRefereeObserver::OnLocalPlayerGround); }
  void OnLocalPlayerRevive() { Notify(&IMatchRefereeObserver::OnLocalPlayerRevive); }
  void OnMatchEnded(const MatchEndedStruct& data) {
    Notify(&IMatchRefereeObserver::OnMatchEnded, data, false);
  }
  void OnMatchFinished(const MatchFinishedStruct& data) {
    Notify(&IMatchRefereeObserver::OnMatchFinished, data);
  }

  Synced<MatchStartTimeStruct> _startTimeStruct{this, &MatchReferee::OnChangeStartTime};
  Synced<MatchState> _state{this, MatchState::PreLobby, &MatchReferee::OnChangeState};
  Synced<uint8_t> _guardsAlive{this};
  Rpc<uint8_t> RpcSyncNumBots{this, "RpcSyncNumBots", &MatchReferee::OnSyncNumBots};
  TargetRpc<MatchInitialStruct> TargetInitialData{this, "TargetInitialData", &MatchReferee::OnInitialData};
  TargetRpc<SomeoneDiesStruct> TargetOnSomeoneDies{this, "TargetOnSomeoneDies", &MatchReferee::OnSomeoneDies};
  TargetRpc<SomeoneDiesDetailedStruct> TargetOnSomeoneDiesDetailed{this, "TargetOnSomeoneDiesDetailed",
                                                                   &MatchReferee::OnSomeoneDiesDetailed};
  TargetRpc<> TargetOnLocalPlayerGround{this, "TargetOnLocalPlayerGround",
                                        &MatchReferee::OnLocalPlayerGround};
  TargetRpc<> TargetOnLocalPlayerRevive{this, "TargetOnLocalPlayerRevive",
                                        &MatchReferee::OnLocalPlayerRevive};
  TargetRpc<MatchEndedStruct> TargetOnMatchEnded{this, "TargetOnMatchEnded", &MatchReferee::OnMatchEnded};
  TargetRpc<MatchFinishedStruct> TargetOnMatchFinished{this, "TargetOnMatchFinished",
                                                       &MatchReferee::OnMatchFinished};

  std::vector<IMatchRefereeObserver*> _observers;
  Skelder::Tick _startMatchTick;
  Ticks _ticksForNextState;
  uint8_t _clientBotCount = 0;
  bool _isCounted = false;  // client only: this match has been added to the number of matches played

  // Server
  std::unique_ptr<Skelder::PlayersCollection> _playersCollection;
  std::unique_ptr<MatchMaker> _matchMaker;
  IMatchSpawner* _spawnerServer = nullptr;
  std::shared_ptr<GameNetworkServer> _networkServer;
  Connection _playerReady;
  // The token with which each player joined. A player who comes back with the same token is let in without
  // asking the backend, which may be unreachable.
  std::map<std::string, TokenSeal::Hash> _tokens;
  // The results that have been sent, for players who reconnect.
  std::map<std::string, MatchEndedStruct> _resultsTold;
  std::optional<MatchFinishedStruct> _finishTold;
  std::set<std::string> _backAtTheEnd;  // players whose return has already delayed the shutdown
  // Who knocked down each of these players. The attacker may be gone when they die.
  std::map<const SceneObject*, SomeoneDiesDetailedStruct> _downedBy;
  // Connections of players whose profiles are being fetched.
  std::vector<Ref<NetworkConnection>> _joining;
  // For each player and guard in play, the connections to the signals of its health.
  std::map<const SceneObject*, std::vector<Connection>> _healths;
  ResultReports _results;
  bool _isDecided = false;
};

template <class... Params, class... Args>
void MatchReferee::Notify(void (IMatchRefereeObserver::*call)(Params...), const Args&... args) {
  for (IMatchRefereeObserver* observer : std::vector(_observers))
    if (std::find(_observers.begin(), _observers.end(), observer) != _observers.end())
      Guarded([&] { (observer->*call)(args...); });
}

}  // namespace Skelder
