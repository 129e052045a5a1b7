#pragma once

#include "match/MatchRefereeObserver.h"
#include "match/MatchTypes.h"
#include "screens/ViewControllerFactory.h"
#include "screens/results/GameplayResultsView.h"

namespace Skelder {

// After a match with others: how it went, and on to the next one.
class GameplayResultsViewController final : public SceneViewControllerImplementation<GameplayResultsView> {
public:
  explicit GameplayResultsViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View("GameplayResultsView")), _screens(screens), _shared(screens.Shared) {}

  // The caches hold its rewards already.
  void Setup(MatchType matchType, const MatchEndedStruct& matchEnd);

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
  MatchType _matchType = MatchType::None;
  MatchEndedStruct _matchEnd;
  Connection _teamMatchStarted;
  bool _isLeaving = false;
};

inline constexpr ScreenName<GameplayResultsViewController> GameplayResults{"GameplayResultsViewController"};

// The marker of who would have won a chest, but has put nobody out of the match.
constexpr std::string_view ChestNeedsKill = "killNeeded";
inline bool HasWonChest(const MatchEndedStruct& matchEnd) {
  return !matchEnd.Chest.empty() && matchEnd.Chest != ChestNeedsKill;
}

}  // namespace Skelder
