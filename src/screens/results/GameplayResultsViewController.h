#pragma once

#include "match/MatchRefereeObserver.h"
#include "match/MatchTypes.h"
#include "screens/Menus.h"
#include "screens/results/GameplayResultsView.h"

namespace Skelder {

// After a match with others: how it went, and on to the next one.
class GameplayResultsViewController final : public SceneViewControllerImplementation<GameplayResultsView> {
public:
  GameplayResultsViewController(const ViewControllerFactory& screens, MatchType matchType,
                                MatchEndedStruct matchEnd);

protected:
  void Present() override;
  void Dismiss() override { _teamMatchStarted = {}; }

private:
  void OnPlayAgainButtonClicked();
  void OnExitButtonClicked();
  void OnTeamMatchStarted(const protos::FindMatchAnswer& match);
  // The player has played in a team that is still there, and looks for the next match with it.
  bool IsInTeam() const;
  bool IsReady() const;

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  const MatchType _matchType;
  const MatchEndedStruct _matchEnd;
  Connection _teamMatchStarted;
  bool _isLeaving = false;
  bool _waitsForTeam = false;
};

}  // namespace Skelder
