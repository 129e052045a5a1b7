#pragma once

#include <optional>

#include "core/ActionScheduler.h"
#include "core/DataPools.h"
#include "hud/FrameRate.h"
#include "hud/GameplayView.h"
#include "hud/MatchControls.h"
#include "match/client/ClientMatch.h"
#include "screens/Menus.h"

namespace Skelder {

class GameplayCameraController;

// Controls the screen of one match until the player leaves it. The match ends with this object. It shows what
// the referee reports, stores what the player wins, and opens the next screen.
class GameplayViewController final : public SceneViewControllerImplementation<GameplayView>,
                                     public IMatchRefereeObserver {
public:
  // Must have the only reference to the match.
  GameplayViewController(const ViewControllerFactory& screens, std::shared_ptr<ClientMatch> match);
  ~GameplayViewController() override { Cleanup(); }
  void Destroy() override;

  // For the tutorial.
  GameplayView& GetView() const { return *_view; }
  bool DisableTextScroller = false;  // hides the news of deaths
  bool IsBackendAway = false;        // shows the same warning as a bad connection to the match

  void OnMatchStartRunning(bool isServer) override;
  void OnReceiveInitialData(const MatchInitialStruct& data) override {
    ShowTrophies(data.initialTrophiesDelta);
  }
  void OnSomeoneDies(const SomeoneDiesStruct& death) override;
  void OnSomeoneDiesDetailed(const SomeoneDiesDetailedStruct& death) override;
  void OnLocalPlayerGround() override { _isDown = true; }
  void OnLocalPlayerRevive() override { _isDown = false; }
  void OnMatchEnded(const MatchEndedStruct& result, bool isServer) override;
  void OnMatchFinished(const MatchFinishedStruct& winner) override;

protected:
  void Present() override;
  void Dismiss() override { Cleanup(); }

private:
  // Ends the match. Does nothing the second time.
  void Cleanup();

  // Each step of the match
  void Step();
  void ShowStanding(const MatchReferee& referee);
  void ShowWhoIsWatched();
  void ShowLine();
  void FollowFight();

  // News
  int32_t CountAlive(int32_t teams, int32_t guards) const;
  void ShowTrophies(int32_t delta);
  void TellDeath(const SomeoneDiesStruct& death, bool isAboutPlayer);
  EliminationEvent Describe(const SomeoneDiesDetailedStruct& death) const;

  // The player's own end
  void EarnRewards(const MatchEndedStruct& result);
  void Report(const MatchEndedStruct& result, int32_t trophiesBefore) const;

  // Ways out
  void OnClientError(const std::string& message);
  void ExitToLobby();
  void TakeNameAndExit();
  void OpenMenu() const;

  MatchType Type() const { return _matchType; }
  std::string MatchId() const { return _client->MatchId(); }
  Tick Now() const { return _match->MainPlayer.Tick(); }
  const PlayerController* OwnPlayer() const;  // null if its body is gone
  Vec2 PlayerPosition() const;
  std::string Text(const std::string& key, const std::vector<std::string>& args = {}) const;

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  World& _world;
  std::shared_ptr<ClientMatch> _match;  // null after the player has left
  const std::shared_ptr<GameNetworkClient> _client;
  const MatchType _matchType;
  std::optional<MatchControls> _controls;
  std::shared_ptr<IGameplayWinnerViewController> _winner;
  Ref<GameplayCameraController> _camera;
  std::vector<Connection> _line;

  enum class Watching { Nobody, WhileDown, UntilTheEnd };
  Watching _watching = Watching::Nobody;
  float _spectateTimer = 0;  // seconds
  bool _isDown = false, _isDecided = false;
  bool _hasPlayed = false;                        // the player has been in play on this screen
  std::optional<MatchEndedStruct> _endMatchData;  // the result of the local player
  MatchState _shownState = MatchState::PreLobby;
  int32_t _playerKills = 0, _playersAlive = 0;
  int32_t _teamsTold = 0;  // how many teams the last news counted; at first, how many there were at the start

  FrameRate _frameRate;
  AverageDataPool _averagePing{60};
  ActionScheduler _pingSample, _networkStatus, _musicStage;
  Lifetime _lifetime;
};

}  // namespace Skelder
