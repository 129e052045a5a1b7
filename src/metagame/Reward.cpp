#include "metagame/Reward.h"

#include <algorithm>
#include <iterator>

#include "engine/Numbers.h"
#include "metagame/ShopProduct.h"
#include "protocol/reward.pb.h"

namespace Skelder {

Reward ToReward(const protos::Reward& message) {
  return {static_cast<RewardCategory>(message.category()), message.type(), ClampTo<int32_t>(message.amount()),
          message.key()};
}

Rewards ToRewards(const google::protobuf::RepeatedPtrField<protos::Reward>& messages) {
  Rewards rewards;
  std::transform(messages.begin(), messages.end(), std::back_inserter(rewards), ToReward);
  return rewards;
}

void Write(const Reward& reward, protos::Reward& message) {
  message.set_category(static_cast<protos::RewardCategory>(reward.Category));
  message.set_type(reward.Type);
  message.set_amount(static_cast<uint32_t>(std::max(0, reward.Amount)));
  message.set_key(reward.Key);
}

namespace {

int32_t Sum(const Rewards& rewards, int32_t ShopCurrency::*currency) {
  int64_t sum = 0;
  for (const Reward& reward : rewards) sum += ShopCurrency(reward).*currency;
  return ClampTo<int32_t>(sum);
}

}  // namespace

int32_t GetGoldRewards(const Rewards& rewards) {
  return Sum(rewards, &ShopCurrency::Gold);
}
int32_t GetGemRewards(const Rewards& rewards) {
  return Sum(rewards, &ShopCurrency::Gems);
}

Rewards RewardsOf(const Rewards& rewards, RewardCategory category) {
  Rewards found;
  std::copy_if(rewards.begin(), rewards.end(), std::back_inserter(found),
               [&](const Reward& reward) { return reward.Category == category; });
  return found;
}

}  // namespace Skelder
