/*
 * Fills a step of the road with its rewards and passes on the tap that collects them. SetupRewards
 * hides what the entry showed before, then SetupReward turns each reward into a character or an
 * icon, taken from pools that grow on demand. ShowCollectButton, SetEnabled and SetSeen rely on
 * the side and the pool counts that SetupRewards leaves behind, so they have to come after it.
 */
#include "screens/road/TrophyRoadItemRewardView.h"

#include "engine/CodeNeeds.h"
namespace Skelder {

namespace {
// Returns "" for a kind of reward that only later versions of the game know.
std::string PictureOf(const Reward& reward, const MetagameItemDataMap& items) {
  switch (reward.Category) {
    case RewardCategory::Character:
      return items.GetItemSprite("trophy_road_char");
    case RewardCategory::Chest:
      return items.TryGetChestSprite(reward.Type);
    case RewardCategory::Currency:
      return items.GetItemSprite("trophy_road_" + reward.Type);
    case RewardCategory::Item:
      return items.GetItemSprite("trophy_road_item");
  }
  return "";
}
}  // namespace

void TrophyRoadStepRewardView::Bind(Elements& elements) {
  elements.Find("RewardImage", _rewardImage);
  elements.Find("Chest", _chest);
  elements.Find("ChestImage", _chestImage);
  elements.Find("CollectedCheck", _collectedCheck);
  elements.Find("AmountContainer", _amountContainer);
  elements.Find("Amount", _amount);
}

void TrophyRoadStepRewardView::Setup(const std::string& sprite, int32_t amount, bool isCollected,
                                     bool isChest) {
  _chest->SetActive(isChest);
  _rewardImage->GetObject().SetActive(!isChest);
  (isChest ? _chestImage : _rewardImage)->Sprite = sprite;
  _collectedCheck->SetActive(isCollected);
  _amountContainer->SetActive(!isCollected);
  _amount->Value = std::to_string(amount);
}

void TrophyRoadItemRewardView::Bind(Elements& elements) {
  TrophyRoadItemView::Bind(elements);
  elements.Find("Side", _side);
  elements.Find("Light", _light);
  elements.Find("RewardsBase", _rewardsBase);
  elements.Find("StepDecoration", _stepRewardDecoration);
  elements.Find("RewardsContainer", _rewardsContainer);
  elements.Find("CharContainer", _charContainer);
  elements.Find("CharacterCheck", _character3dCollectedCheck);
  elements.Find("CollectButton", _collectButton);
}

void TrophyRoadItemRewardView::Bound() {
  TrophyRoadItemView::Bound();
  // ShowCollectButton moves and scales the same object. It calculates from these first values, so
  // repeated calls don't add up.
  _place = _side->AnchoredPosition();
  _size = _side->GetObject().LocalScale();
  _collectButton->OnClick().ConnectForever([this] {
    // Reads the callback at the time of the tap, so it can be assigned after Bound. Calling a copy
    // lets the callback replace or clear CollectCallback while it runs.
    if (const auto collect = CollectCallback) collect();
  });
}

// Gives the next unused view of a pool and makes a new one when all are in use. `index` is a
// reference, so the pool's count of used views grows with each call.
template <ConstantText Name, class T>
T& TrophyRoadItemRewardView::Next(std::vector<Ref<T>>& pool, size_t& index, SceneObject& parent) {
  parent.SetActive(true);
  if (index == pool.size())
    pool.push_back(&CreateObject<Name, T>(GetWorld().Service<TemplateLibrary>(), &parent));
  T& next = *pool[index++];
  next.GetObject().SetActive(true);
  return next;
}

void TrophyRoadItemRewardView::SetupRewards(const TrophyRoadItem& step, bool isOnTheRight, bool isCollected,
                                            const Looks& looks) {
  _isOnTheRight = isOnTheRight;
  const float side = isOnTheRight ? 1.f : -1.f;
  _rewardsBase->Sprite = looks.Landscape.LeagueBaseSprite;
  _stepRewardDecoration->Sprite = Pick(looks.Landscape.LeagueRewardDecorations);
  _stepRewardDecoration->GetObject().SetLocalScale({side, 1, 1});
  // Turns off the whole pool: an entry that had three icons and now has one would otherwise still
  // show two old ones. A container stays off until Next takes a view for it.
  const auto reset = [](const auto& pool, size_t& used, SceneObject& container) {
    used = 0;
    container.SetActive(false);
    for (const auto& view : pool) view->GetObject().SetActive(false);
  };
  reset(_stepCharacterPool, _stepCharacterPoolIndex, *_charContainer);
  reset(_stepRewardPool, _stepRewardPoolIndex, *_rewardsContainer);
  _character3dCollectedCheck->SetActive(false);
  for (const Reward& reward : step.Rewards) SetupReward(step, reward, isCollected, looks);
}

void TrophyRoadItemRewardView::SetupReward(const TrophyRoadItem& step, const Reward& reward, bool isCollected,
                                           const Looks& looks) {
  // If the lookup finds no character, the reward falls back to a picture, and without a picture it
  // is left out.
  if (const CharacterObject* character = looks.Characters.GetCharacterByKey(CharacterOf(step, reward))) {
    auto& preview =
        Next<"ui/TrophyRoadCharacter">(_stepCharacterPool, _stepCharacterPoolIndex, *_charContainer);
    preview.Setup(*character, {.HasSound = false});
    _character3dCollectedCheck->SetActive(isCollected);
    return;
  }
  const std::string sprite = PictureOf(reward, looks.Items);
  if (sprite.empty()) return;
  auto& icon = Next<"ui/TrophyRoadStepReward">(_stepRewardPool, _stepRewardPoolIndex, *_rewardsContainer);
  // Hidden icons count too, as they stay children. Rewards A, B, C keep this order on the right.
  // On the left each one goes to the front, which gives C, B, A.
  const auto last = static_cast<int>(_rewardsContainer->Children().size()) - 1;
  icon.GetObject().SetSiblingIndex(_isOnTheRight ? last : 0);
  icon.Setup(sprite, reward.Amount, isCollected, reward.Category == RewardCategory::Chest);
}

void TrophyRoadItemRewardView::ShowCollectButton(CollectButton button) {
  const bool isShown = button != CollectButton::None;
  _collectButton->GetObject().SetActive(isShown);
  _collectButton->SetInteractable(button == CollectButton::Ready);
  _light->SetActive(isShown);
  constexpr float aboveButton = 70, larger = 1.51f;
  // With a place of {200, 30}, a step on the left with a button goes to {-200, 100}.
  _side->SetAnchoredPosition(
      {_isOnTheRight ? _place.x : -_place.x, isShown ? _place.y + aboveButton : _place.y});
  _side->GetObject().SetLocalScale(isShown ? _size * larger : _size);
}

void TrophyRoadItemRewardView::SetEnabled(bool isEnabled) {
  TrophyRoadItemView::SetEnabled(isEnabled);
  for (size_t i = 0; i < _stepCharacterPoolIndex; i++) _stepCharacterPool[i]->SetStoreAnimation(isEnabled);
}

void TrophyRoadItemRewardView::SetSeen(bool isSeen) {
  // Without the count, a step that has no characters would get an active, empty container.
  _charContainer->SetActive(isSeen && _stepCharacterPoolIndex > 0);
}

}  // namespace Skelder
