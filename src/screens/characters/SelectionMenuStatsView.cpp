#include "screens/characters/SelectionMenuStatsView.h"

#include "core/GameConfig.h"
#include "engine/World.h"
#include "presentation/sound/SoundsManager.h"
#include "screens/characters/CharStateView.h"
#include "screens/characters/CharacterNumbers.h"
#include "screens/lobby/LeagueBadgeView.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {
constexpr double DelayUpgradeAnim = 0.12;
// The open tooltip. Those of the weapons come last, in the order of their categories.
enum Tooltip { NoTooltip, PassiveTooltip, ActiveTooltip, WeaponTooltips };
}  // namespace

void SelectionMenuStatsView::Bind(Elements& elements) {
  elements.Find("PassiveSkill", _passiveView);
  elements.Find("ActiveSkill", _abilityView);
  elements.Find("Health", _heartView);
  elements.Find("Speed", _speedView);
  elements.FindAll("Weapon", _weaponsView);
  elements.Find("UpgradePanel", _upgradePanel);
  elements.Find("UpgradeToLevelLabel", _upgradeToLevelLabel);
  elements.Find("TapToConfirmLabel", _tapToConfirmLabel);
  elements.Find("UpgradeBar", _upgradeBar);
  elements.Find("UpgradeButton", _upgradeButton);
  elements.Find("LockedPanel", _lockedPanel);
  elements.Find("UnlockAtLabel", _unlockAtLabel);
  elements.Find("UnlockLeagueLabel", _unlockLeagueLabel);
  elements.Find("LeagueBadge", _leagueBadgeView);
  elements.Find("CharSkillTooltip", _charSkillTooltip);
  elements.Find("CharWeaponTooltip", _charWeaponTooltip);
}

void SelectionMenuStatsView::Bound() {
  _passiveView->SlotClicked.ConnectForever([this] { OnSkillSlotClick(false); });
  _abilityView->SlotClicked.ConnectForever([this] { OnSkillSlotClick(true); });
  for (size_t i = 0; i < _weaponsView.size(); i++)
    _weaponsView[i]->SlotClicked.ConnectForever([this, i] { OnWeaponSlotClick(i); });
  _upgradeButton->OnClick().ConnectForever([this] {
    SoundsManager::Play(SoundType::ButtonCommon, GetObject());
    if (UpgradeCallback) UpgradeCallback();
  });
  HideTooltips();
}

void SelectionMenuStatsView::ShowOwned(const CharacterObject& character, int32_t level,
                                       const Upgrade& upgrade, bool showPreview) {
  _upgradePanel->SetActive(true);
  _lockedPanel->SetActive(false);
  _upgradeToLevelLabel->GetObject().SetActive(!showPreview);
  _tapToConfirmLabel->GetObject().SetActive(showPreview);
  // Stored levels start at 0, and visible ones at 1.
  _upgradeToLevelLabel->Value =
      Localized(GetWorld(), "char_details_upgrade_to_level", {std::to_string(level + 2)});
  _upgradeBar->Setup(upgrade.CardsCollected, upgrade.CardsNeeded);
  _upgradeButton->SetText(std::to_string(upgrade.Gold));
  _upgradeButton->SetType(upgrade.HasEnoughCards() ? PrimaryButtonType::Green
                                                   : PrimaryButtonType::DisabledBlue);
  SetupCharDetails(character, level, showPreview && upgrade.HasEnoughCards());
}

void SelectionMenuStatsView::ShowLocked(const CharacterObject& character, const CharState& state) {
  _upgradePanel->SetActive(false);
  _lockedPanel->SetActive(true);
  const std::string league = Localized(GetWorld(), "league_n", {std::to_string(state.League)});
  _unlockAtLabel->Value = state.IsLeagueReached ? league : Localized(GetWorld(), "unlocks_at");
  _unlockLeagueLabel->Value = state.IsLeagueReached ? Localized(GetWorld(), "not_found") : league;
  _leagueBadgeView->Setup(state.League, state.LeagueSprite);
  SetupCharDetails(character, 0, false);  // the level that it has when the player gets it
}

void SelectionMenuStatsView::SetupCharDetails(const CharacterObject& character, int32_t level,
                                              bool showPreview) {
  _character = &character;
  _level = level;
  HideTooltips();
  const World& world = GetWorld();
  const GameSkillsConfig& skills = _config->SkillsConfig;
  const SkillObject& special = skills.GetSkillObject(SkillCategory::Special, character.Special);
  _abilityView->Setup(special.Sprite.empty() ? "" : special.Sprite.front(),
                      Localized(world, "char_details_active_skill"), Localized(world, character.ActiveName));
  _passiveView->Setup(character.PassiveIcon, Localized(world, "char_details_passive_skill"),
                      Localized(world, character.PassiveName));

  const CharacterNumbers now = NumbersOf(character, level), next = NumbersOf(character, level + 1);
  _heartView->Setup(Localized(world, "health"), now.Health);
  _speedView->Setup(Localized(world, "speed"), now.Speed);
  if (showPreview) _heartView->PreviewUpgrade(next.Health - now.Health, DelayUpgradeAnim);
  for (size_t i = 0; i < _weaponsView.size() && i < character.Weapons.size(); i++) {
    constexpr float bombIconScale = 0.75f;
    const SkillCategory category = character.Weapons[i]->Category();
    CharStatsSlotView& slot = *_weaponsView[i];
    slot.SetIcon(skills.GetEmptyWeaponSprite(category), category == SkillCategory::Bomb ? bombIconScale : 1);
    slot.Setup(Localized(world, skills.GetFirstSubCategorySkillObject(category).Name), now.Damage[i]);
    if (showPreview)
      slot.PreviewUpgrade(next.Damage[i] - now.Damage[i], static_cast<double>(i + 2) * DelayUpgradeAnim);
  }
}

// Tooltips

void SelectionMenuStatsView::HideTooltips() {
  _openTooltip = NoTooltip;
  _charSkillTooltip->Hide();
  _charWeaponTooltip->Hide();
}

bool SelectionMenuStatsView::SwitchTooltip(int tooltip) {
  const bool wasOpen = _openTooltip == tooltip;
  HideTooltips();
  if (wasOpen) return false;
  _openTooltip = tooltip;
  return true;
}

void SelectionMenuStatsView::OnSkillSlotClick(bool isActive) {
  if (!_character || !SwitchTooltip(isActive ? ActiveTooltip : PassiveTooltip)) return;
  const World& world = GetWorld();
  if (!isActive)
    return _charSkillTooltip->Show(_passiveView->TooltipAttachPoint(),
                                   Localized(world, _character->PassiveDesc), {});
  const GameSkillsConfig& skills = _config->SkillsConfig;
  const SkillObject& special = skills.GetSkillObject(SkillCategory::Special, _character->Special);
  std::vector<CharSkillTooltipView::Attribute> attributes;
  for (NetworkDataType type : special.DisplayableActiveAttributes) {
    const SkillAttributeMetadata look = skills.GetSkillAttributeMetadata(type);
    attributes.push_back(
        {look.Sprite,
         look.LocalizationKey.empty() ? std::string(NameOf(type)) : Localized(world, look.LocalizationKey),
         SkillAttributeMetadataExtension::Value(look, special.GetNetworkDataValue(type, SkillRarity::None)),
         look.Unit});
  }
  _charSkillTooltip->Show(_abilityView->TooltipAttachPoint(), Localized(world, _character->ActiveDesc),
                          attributes);
}

void SelectionMenuStatsView::OnWeaponSlotClick(size_t slot) {
  if (!_character || slot >= _character->Weapons.size()) return;
  const BaseSkillBehaviour& weapon = *_character->Weapons[slot];
  if (!SwitchTooltip(WeaponTooltips + static_cast<int>(weapon.Category()))) return;
  _charWeaponTooltip->Show(_weaponsView[slot]->TooltipAttachPoint(), _config->SkillsConfig, weapon, _level);
}

}  // namespace Skelder
