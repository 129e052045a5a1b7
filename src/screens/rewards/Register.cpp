#include "screens/Register.h"

#include "screens/rewards/CharacterPrizeView.h"
#include "screens/rewards/RewardViewController.h"

namespace Skelder {

void AddRewardComponents(ComponentRegistry& registry) {
  registry.Add<RewardItemView>();
  registry.Add<RewardView>();
  registry.Add<CharacterPrizeView>();
}

void AddRewardScreens(ViewControllerFactory& screens) {
  screens.Add<RewardViewController>(ShowRewards);
}

}  // namespace Skelder
