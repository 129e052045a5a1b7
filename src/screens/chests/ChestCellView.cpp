#include "screens/chests/ChestCellView.h"

#include <algorithm>
#include <utility>

#include "engine/Numbers.h"
#include "metagame/MetagameUtil.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void ChestCellBackground::Bind(Elements& elements) {
  elements.Find("Base", _base);
  elements.FindIfAny("BevelTopL", _bevelTopL);
  elements.FindIfAny("BevelTopR", _bevelTopR);
  elements.FindIfAny("BevelBotL", _bevelBotL);
  elements.FindIfAny("BevelBotR", _bevelBotR);
  elements.FindIfAny("InnerA", _innerA);
  elements.FindIfAny("InnerB", _innerB);
}

void ChestCellBackground::ApplyRotation(int32_t slot) {
  if (std::exchange(_applied, true)) return;
  constexpr Vec3 turns[] = {{0, 0, 0}, {0, 180, 0}, {180, 0, 0}, {0, 0, 180}};
  const auto index = static_cast<size_t>(std::clamp(slot, 0, 3));
  _base->GetObject().SetLocalRotation(Quat::Euler(turns[index]));
  // Keep only the parts that are visible at the top left and at the bottom right.
  const bool isMirrored = index == 1 || index == 2;
  const Ref<Image>& top = isMirrored ? _bevelTopR : _bevelTopL;
  const Ref<Image>& bottom = isMirrored ? _bevelBotL : _bevelBotR;
  for (const auto& bevel : {_bevelTopL, _bevelTopR, _bevelBotL, _bevelBotR})
    if (bevel && bevel != top && bevel != bottom) bevel->Color.a = 0;
  if (index < 2) return;
  if (top && bottom) std::swap(top->Color, bottom->Color);
  if (_innerA && _innerB) std::swap(_innerA->Color, _innerB->Color);
}

void ChestCellView::Bind(Elements& elements) {
  elements.Find("EmptySlot", _panelEmptySlot);
  elements.Find("Locked", _panelLocked);
  elements.Find("Unlocking", _panelUnlocking);
  elements.Find("Unlocked", _panelUnlocked);
  elements.Find("TapToUnlockSign", _tapToUnlockSign);
  elements.Find("LockedSign", _lockedSign);
  elements.Find("TotalTime", _labelTotalTime);
  elements.Find("League", _lockedLeagueLabel);
  elements.Find("TimeLeft", _labelTimeLeft);
  elements.Find("GemsCost", _labelGemsCost);
  elements.FindAll("ChestImage", _chestImages);
  elements.FindAll("Background", _backgrounds);
}

void ChestCellView::Bound() {
  GetObject().GetOrAdd<Button>().OnClick.ConnectForever([this] {
    if (const auto click = OnClick) click(*this, _chest);
  });
  ShowPanel(_panelEmptySlot);
}

void ChestCellView::ShowPanel(const Ref<SceneObject>& panel) {
  for (const auto& other : {_panelEmptySlot, _panelLocked, _panelUnlocking, _panelUnlocked})
    other->SetActive(other == panel);
}

void ChestCellView::Setup(const MetagameChest& chest, const MetagameChestConfig& config,
                          const MetagameItemDataMap& items) {
  _chest = chest;
  _config = &config;
  _isUnlocking = chest.IsUnlocking();
  for (const auto& background : _backgrounds) background->ApplyRotation(chest.Id);
  if (chest.IsNull()) return ShowPanel(_panelEmptySlot);
  ShowPanel(_isUnlocking ? _panelUnlocking : chest.IsLocked() ? _panelLocked : _panelUnlocked);
  for (const auto& image : _chestImages) image->Sprite = items.TryGetChestSprite(chest.Type);
  if (_isUnlocking) ShowTimeLeft();
  _labelTotalTime->Value = MetagameUtil::SimplePrettierStringFromSeconds(
      config.GetTotalSecondsToOpen(chest.Type), Truncate<int>(_labelTotalTime->Size / 2));
  _lockedLeagueLabel->Value = Localized(GetWorld(), "league_n", {std::to_string(chest.League)});
}

void ChestCellView::TapToUnlock(bool enable) {
  _tapToUnlockSign->SetActive(enable && _chest.IsLocked());
  _lockedSign->SetActive(!_tapToUnlockSign->IsActive());
}

void ChestCellView::ShowTimeLeft() {
  const int64_t left = _chest.GetRemainingTime();
  _labelTimeLeft->Value =
      MetagameUtil::PrettierStringFromSeconds(left, Truncate<int>(_labelTimeLeft->Size * 0.9f));
  _labelGemsCost->Value = std::to_string(_config->GetGemsForTime(left));
}

void ChestCellView::OnFrame() {
  if (!_isUnlocking) return;
  if (_chest.IsUnlocking()) return ShowTimeLeft();
  _isUnlocking = false;
  ShowPanel(_panelUnlocked);
  if (const auto unlocked = OnUnlock) unlocked();
}

}  // namespace Skelder
