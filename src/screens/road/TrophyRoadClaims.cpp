#include "screens/road/TrophyRoadClaims.h"

#include "screens/rewards/ReportUnlocked.h"

namespace Skelder {

void TrophyRoadClaims::Claim(const TrophyRoadItem& step, Given given) {
  if (_isWaiting) return;
  _isWaiting = true;
  _shared.Analytics.CollectButtonTrophyRoad(step.League, step.Trophies, step.NewCharId);
  const int32_t trophies = step.Trophies;
  const bool isGivenAtOnce = !step.WaitServerToCollect;
  const Rewards rewards = step.Rewards;

  const auto answered = [this, trophies, isGivenAtOnce, given](const Rewards& granted) {
    // If the connection was interrupted, the reload has removed the rewards that were given at once.
    if (_shared.Clients.Caches.PlayerCache->TrophyRoadClaimed < trophies) {
      const EarnedRewards earned = Give(trophies, granted);
      if (!isGivenAtOnce) given(earned);
    }
    End();
  };
  // After an error, the caches are reloaded and are right again.
  _shared.Clients.GetTrophyRoadClient().CollectReward(step.NewCharId, _lifetime.Bind(answered),
                                                      _lifetime.Bind([this](const std::string&) { End(); }));
  if (isGivenAtOnce) given(Give(trophies, rewards));
}

void TrophyRoadClaims::End() {
  _isWaiting = false;
  OnEnded();
}

EarnedRewards TrophyRoadClaims::Give(int32_t trophies, const Rewards& rewards) {
  EarnedRewards earned = _shared.Clients.GiveRewards(rewards);
  _shared.Clients.Caches.PlayerCache->SetTrophyRoadClaimed(trophies);
  IAnalytics& analytics = _shared.Analytics;
  ReportUnlocked(analytics, earned);
  analytics.HardVariation(GetGemRewards(rewards));
  analytics.SoftVariation(GetGoldRewards(rewards));
  return earned;
}

}  // namespace Skelder
