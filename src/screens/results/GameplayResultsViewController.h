#pragma once

#include "match/MatchRefereeObserver.h"
#include "match/MatchTypes.h"
#include "screens/Menus.h"
#include "screens/results/GameplayResultsView.h"

namespace Skelder {

// After a match with others: shows the player's result and leads to the next match.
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
  // True if the player's team still exists. The next match is then searched for the whole team.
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
