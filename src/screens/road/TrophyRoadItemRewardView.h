#pragma once

#include "core/CharactersConfigObject.h"
#include "engine/CodeNeeds.h"
#include "screens/lobby/Character3dView.h"
#include "screens/road/TrophyRoadItemView.h"
#include "ui/Buttons.h"

namespace Skelder {

// "objects/ui/TrophyRoadStepReward.json": a reward that isn't a character.
class TrophyRoadStepRewardView final : public BoundComponent {
public:
  void Setup(const std::string& sprite, int32_t amount, bool isCollected, bool isChest);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _rewardImage, _chestImage;
  Ref<SceneObject> _chest, _collectedCheck, _amountContainer;
  Ref<Text> _amount;
};

// A step of the trophy road with its rewards, on the left or right of the bar in turn.
class TrophyRoadItemRewardView final : public TrophyRoadItemView {
public:
  TrophyRoadItemType Type() const override { return TrophyRoadItemType::Reward; }

  struct Looks {
    const LeagueTrophyRoadInfo& Landscape;
    const CharactersConfigObject& Characters;
    const MetagameItemDataMap& Items;
  };
  void SetupRewards(const TrophyRoadItem& step, bool isOnTheRight, bool isCollected, const Looks& looks);
  // The step with the button is the largest one on the road. The button ignores taps while a claim is
  // waiting.
  enum class CollectButton { None, Ready, Waiting };
  void ShowCollectButton(CollectButton button);
  std::function<void()> CollectCallback;

  void SetEnabled(bool isEnabled) override;
  void SetSeen(bool isSeen) override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void SetupReward(const TrophyRoadItem& step, const Reward& reward, bool isCollected, const Looks& looks);
  template <ConstantText Name, class T>
  T& Next(std::vector<Ref<T>>& pool, size_t& index, SceneObject& parent);

  Ref<RectTransform> _side;
  Vec2 _place;  // of the rewards on the right
  Vec3 _size;
  bool _isOnTheRight = false;
  Ref<SceneObject> _light;
  Ref<Image> _rewardsBase, _stepRewardDecoration;
  Ref<SceneObject> _rewardsContainer, _charContainer, _character3dCollectedCheck;
  Ref<PrimaryButton> _collectButton;
  std::vector<Ref<Character3dView>> _stepCharacterPool;
  std::vector<Ref<TrophyRoadStepRewardView>> _stepRewardPool;
  size_t _stepCharacterPoolIndex = 0, _stepRewardPoolIndex = 0;
};

}  // namespace Skelder
