#pragma once

#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Claims rewards of the trophy road. A claim doesn't name its step: the backend always gives the next one. So
// there is only one claim at a time. It continues when the player leaves the screen.
class TrophyRoadClaims {
public:
  explicit TrophyRoadClaims(const SharedObjects& shared) : _shared(shared) {}

  // Gold, gems and chests are given at once. Characters and items wait for the backend's answer, which may
  // not arrive. `given` is called when the player has everything.
  using Given = std::function<void(const EarnedRewards&)>;
  void Claim(const TrophyRoadItem& step, Given given);
  bool IsWaiting() const { return _isWaiting; }

  Signal<> OnEnded;  // raised with or without a reward

private:
  EarnedRewards Give(int32_t trophies, const Rewards& rewards);
  void End();

  const SharedObjects& _shared;
  bool _isWaiting = false;
  Lifetime _lifetime;
};

}  // namespace Skelder
