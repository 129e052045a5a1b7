#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace google::protobuf {
template <class T>
class RepeatedPtrField;
}
namespace protos {
class Reward;
}

namespace Skelder {

enum class RewardCategory : int32_t { Character = 0, Chest = 1, Currency = 2, Item = 3 };

// Something that the player gets.
struct Reward {
  RewardCategory Category = RewardCategory::Character;
  std::string Type;  // a character's id, a chest's type, "soft" or "hard", an item's key
  int32_t Amount = 0;
  std::string Key;  // the name and picture on the screen, if they differ from those of the type
  bool operator==(const Reward&) const = default;
};
using Rewards = std::vector<Reward>;

Reward ToReward(const protos::Reward& message);
Rewards ToRewards(const google::protobuf::RepeatedPtrField<protos::Reward>& messages);
void Write(const Reward& reward, protos::Reward& message);

int32_t GetGoldRewards(const Rewards& rewards);
int32_t GetGemRewards(const Rewards& rewards);
Rewards RewardsOf(const Rewards& rewards, RewardCategory category);

}  // namespace Skelder
