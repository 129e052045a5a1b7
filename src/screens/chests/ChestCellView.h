#pragma once

#include <functional>

#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "metagame/MetagameChestCache.h"
#include "metagame/MetagameItemDataMap.h"

namespace Skelder {

// "objects/ui/ChestCellBackground.json". Each slot has it in another direction, but the light always comes
// from above.
class ChestCellBackground final : public BoundComponent {
public:
  void ApplyRotation(int32_t slot);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<RectTransform> _base;
  Ref<Image> _bevelTopL, _bevelTopR, _bevelBotL, _bevelBotR, _innerA, _innerB;
  bool _applied = false;
};

// "objects/ui/ChestCell.json": a slot for a chest from a match.
class ChestCellView final : public BoundComponent, public IFrameObserver {
public:
  void Setup(const MetagameChest& chest, const MetagameChestConfig& config, const MetagameItemDataMap& items);
  // True if the player can start to unlock the chest.
  void TapToUnlock(bool enable);

  std::function<void(ChestCellView&, const MetagameChest&)> OnClick;
  std::function<void()> OnUnlock;  // called when the time is over
  // The part that a highlight surrounds.
  RectTransform& Sizer() const { return *Get<RectTransform>(); }

  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void ShowPanel(const Ref<SceneObject>& panel);
  void ShowTimeLeft();

  MetagameChest _chest;
  const MetagameChestConfig* _config = nullptr;
  bool _isUnlocking = false;

  Ref<SceneObject> _panelEmptySlot, _panelLocked, _panelUnlocking, _panelUnlocked;
  Ref<SceneObject> _tapToUnlockSign, _lockedSign;
  Ref<Text> _labelTotalTime, _lockedLeagueLabel, _labelTimeLeft, _labelGemsCost;
  std::vector<Ref<Image>> _chestImages;
  std::vector<Ref<ChestCellBackground>> _backgrounds;
};

}  // namespace Skelder
