#include "match/MatchRefereeHolder.h"

#include <algorithm>

#include "characters/PlayerController.h"

namespace Skelder {

void MatchRefereeHolder::OnBehaviourSet() {
  Skelder::MatchReferee& referee = *Behaviour();
  if (OnEndMatch) {
    referee.OnEndMatch = [first = std::move(referee.OnEndMatch), then = OnEndMatch] {
      if (first) first();
      then();
    };
  }
  referee.SetMatchType(_matchType);
  for (IMatchRefereeObserver* observer : std::exchange(_waitingObservers, {})) referee.AddObserver(*observer);
}

bool MatchRefereeHolder::IsSameTeam(const PlayerController& a, const PlayerController& b) const {
  return IsSameTeam(a.NetId(), b.NetId());
}
bool MatchRefereeHolder::IsSameTeam(NetId a, NetId b) const {
  return Behaviour() && Behaviour()->TeamManager.IsSameTeam(a, b);
}

void MatchRefereeHolder::AddObserver(IMatchRefereeObserver& observer) {
  if (Behaviour()) return Behaviour()->AddObserver(observer);
  _waitingObservers.push_back(&observer);
}
void MatchRefereeHolder::RemoveObserver(IMatchRefereeObserver& observer) {
  if (Behaviour()) return Behaviour()->RemoveObserver(observer);
  std::erase(_waitingObservers, &observer);
}

}  // namespace Skelder
