#pragma once

#include <functional>
#include <vector>

#include "match/MatchReferee.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class PlayerController;

// Gives the rest of the match access to its referee. On a client, the referee arrives later; observers can be
// registered before that.
class MatchRefereeHolder final : public NetworkBehaviourHolder<MatchReferee> {
public:
  explicit MatchRefereeHolder(Skelder::MatchType matchType) : _matchType(matchType) {}

  Skelder::MatchReferee* MatchReferee() const { return Behaviour(); }
  // In a match inside the client, the server's side and the client's side call this with the same referee.
  void SetMatchReferee(Skelder::MatchReferee* referee) {
    if (referee != Behaviour()) SetBehaviour(referee);
  }
  Skelder::MatchType MatchType() const { return _matchType; }
  // Passed on to the referee, which calls it when the match is over.
  std::function<void()> OnEndMatch;

  // What the referee needs to know from the metagame.
  ChestPointsRule ChestPoints;
  bool IsFirstTutorialMatch = false;  // the first of the two tutorial matches against bots

  // Returns false while there is no referee.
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
