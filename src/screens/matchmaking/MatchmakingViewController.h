#pragma once

#include <optional>

#include "match/client/ClientMatch.h"
#include "screens/ViewControllerFactory.h"
#include "screens/matchmaking/MatchmakingView.h"

namespace Skelder {

// Brings the player into a match with others: finds a match or joins a known one, lets the player choose
// where to land, and opens the match's screen when it starts.
class MatchmakingViewController final : public SceneViewControllerImplementation<MatchmakingView> {
public:
  // Searches for a match in the mode that the player has selected.
  explicit MatchmakingViewController(const ViewControllerFactory& screens);

  // Call one of these instead of searching.
  void SetupTeamMatch(const protos::FindMatchAnswer& match);
  void SetupRejoinMatchInfo(MatchInfo match);

protected:
  void Present() override;
  void Dismiss() override;

private:
  void FindMatch();
  void SearchMatch();
  void BuildMatch(MatchType type, MatchmakingClient::NetworkClient client);

  Routine FollowMatch();
  void OnArenaReady();
  void ListenToLanding(ClientMatch& match);
  LandingPlaces Describe(const std::vector<LandingPositionData>& places, uint8_t own, uint64_t team) const;

  void OnClientError(const std::string& message);
  void LeaveMatch();

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  World& _world;
  const std::unique_ptr<MatchmakingClient> _matchmakingClient;
  std::optional<MatchInfo> _knownMatch;
  MatchType _knownType = MatchType::MultiplayerSolo;

  std::shared_ptr<ClientMatch> _match;                           // until the match's screen has received it
  std::shared_ptr<SceneViewController> _gameplayViewController;  // hidden until the match starts
  std::vector<Connection> _line, _landing;
  RoutineHandle _follow;
  Lifetime _lifetime;
};

}  // namespace Skelder
