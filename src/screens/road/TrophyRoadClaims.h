#pragma once

#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Claims rewards of the trophy road. A claim doesn't say for which step it is: the backend gives the next
// one. So there is one at a time, and it belongs to the run: the player gets what was claimed even after
// leaving the screen.
class TrophyRoadClaims {
public:
  explicit TrophyRoadClaims(const SharedObjects& shared) : _shared(shared) {}

  // Gold, gems and chests are given at once. Characters and items wait for the backend's answer, which may
  // not come. `given` hears of them when the player has them.
  using Given = std::function<void(const EarnedRewards&)>;
  void Claim(const TrophyRoadItem& step, Given given);
  bool IsWaiting() const { return _isWaiting; }

  Signal<> OnEnded;  // with or without a reward

private:
  EarnedRewards Give(int32_t trophies, const Rewards& rewards);
  void End();

  const SharedObjects& _shared;
  bool _isWaiting = false;
  Lifetime _lifetime;
};

}  // namespace Skelder
