#pragma once

#include <functional>
#include <vector>

#include "match/MatchReferee.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class PlayerController;

// How everything reaches the referee of a match, which on a client comes later. Observers can register
// before.
class MatchRefereeHolder final : public NetworkBehaviourHolder<MatchReferee> {
public:
  explicit MatchRefereeHolder(Skelder::MatchType matchType) : _matchType(matchType) {}

  Skelder::MatchReferee* MatchReferee() const { return Behaviour(); }
  // In a match inside the client both its sides bring the same one.
  void SetMatchReferee(Skelder::MatchReferee* referee) {
    if (referee != Behaviour()) SetBehaviour(referee);
  }
  Skelder::MatchType MatchType() const { return _matchType; }
  // Handed to the referee, which runs it once the match is over.
  std::function<void()> OnEndMatch;

  // What the referee needs to know of the metagame
  ChestPointsRule ChestPoints;
  bool IsFirstTutorialMatch = false;  // of the two that follow the onboarding

  // False while there is no referee.
  bool IsSameTeam(const PlayerController& a, const PlayerController& b) const;
  bool IsSameTeam(NetId a, NetId b) const;

  void AddObserver(IMatchRefereeObserver& observer);
  void RemoveObserver(IMatchRefereeObserver& observer);

protected:
  void OnBehaviourSet() override;

private:
  Skelder::MatchType _matchType;
  std::vector<IMatchRefereeObserver*> _waitingObservers;
};

}  // namespace Skelder
