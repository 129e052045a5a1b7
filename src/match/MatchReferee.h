#pragma once

#include <functional>
#include <map>
#include <vector>

#include "match/MatchRefereeObserver.h"
#include "match/MatchSpawner.h"
#include "match/MatchTypes.h"
#include "match/PlayersCollection.h"
#include "match/TeamManager.h"
#include "net/GameNetworkBehaviour.h"
#include "net/GameNetworkServer.h"

namespace Skelder {

// When the match starts and when its clock did, in the time that server and clients share.
struct MatchStartTimeStruct {
  Tick startMatchTick;
  double startTime = 0;
  static constexpr auto Fields = FieldList(Field("startMatchTick", &MatchStartTimeStruct::startMatchTick),
                                           Field("startTime", &MatchStartTimeStruct::startTime));
};

// Owns the life of a match. The server decides; clients hold copies and tell their own observers.
class MatchReferee : public GameNetworkBehaviour {
public:
  MatchReferee() { RegisterSyncedObject(TeamManager); }

  Skelder::TeamManager TeamManager{*this};

  // Both sides
  MatchState State() const { return _state; }
  Ticks TicksToStartMatch() const { return _startMatchTick - Tick(); }
  Ticks TicksSinceMatchStarted() const { return Tick() - _startMatchTick; }
  void AddObserver(IMatchRefereeObserver& observer);
  void RemoveObserver(IMatchRefereeObserver& observer) { std::erase(_observers, &observer); }
  void SetMatchType(MatchType type) { _matchType = type; }
  // Runs when the server has shut the match down.
  std::function<void()> OnEndMatch;

  // Server
  void SetupServer(IMatchSpawner& spawner);
  Skelder::PlayersCollection& PlayersCollection() { return *_playersCollection; }
  const PlayersCollection::Objects& InGamePlayers() const { return _playersCollection->AllInGamePlayers; }
  const PlayersCollection::Objects& InGameGuards() const { return _playersCollection->GuardsInGame; }
  // Cuts the lobby short, for testing.
  void StartImmediately() {
    if (_state == MatchState::Lobby) _ticksForNextState = Ticks(5);
  }
  // Without a connection it is a bot.
  void AddPlayer(SceneObject& player, NetworkConnection* connection);

protected:
  void AwakeCallback() override;
  void StartServerCallback() override;
  void StartClientCallback() override;

private:
  template <class... Params, class... Args>
  void Notify(void (IMatchRefereeObserver::*call)(Params...), const Args&... args);
  void NotifyChangeState(MatchState oldState, MatchState newState, bool isServer);

  // An authorised player knocks. The match goes on while the backend looks the profile up.
  void OnPlayerReady(const std::string& id, const std::string& token, const std::string& teamId,
                     NetworkConnection& connection);
  Routine LetIn(std::string id, std::string token, std::string teamId, Ref<NetworkConnection> connection);
  bool MayJoin(const std::string& id) const;
  void Join(const protos::GetPlayerProfileAnswer& profile, const std::string& teamId,
            NetworkConnection& connection);
  void OnFirstPlayerConnects();

  void OnChangeStartTime(const MatchStartTimeStruct& start);
  void OnChangeState(MatchState state);

  Synced<MatchStartTimeStruct> _startTimeStruct{this, &MatchReferee::OnChangeStartTime};
  Synced<MatchState> _state{this, MatchState::PreLobby, &MatchReferee::OnChangeState};

  MatchType _matchType = MatchType::None;
  std::vector<IMatchRefereeObserver*> _observers;
  Skelder::Tick _startMatchTick;
  Ticks _ticksForNextState;
  std::unique_ptr<Skelder::PlayersCollection> _playersCollection;
  IMatchSpawner* _spawnerServer = nullptr;
  std::shared_ptr<GameNetworkServer> _networkServer;
  Connection _playerReady;
  // With what each player came in. The same token lets it in again without asking the backend, which would
  // take the return for another match, or might be out of reach.
  std::map<std::string, TokenSeal::Hash> _tokens;
  // Those whose profile is being fetched.
  std::vector<Ref<NetworkConnection>> _joining;
};

}  // namespace Skelder
