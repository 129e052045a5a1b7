#include "screens/characters/CharWeaponTooltipView.h"

#include <cstdio>

#include "screens/characters/CharacterNumbers.h"
#include "skills/projectiles/AimShootController.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

// Returns how many bullets a machine gun fires in a match, one after another.
int32_t BulletsOf(const MachineGunSkillBehaviour& weapon, SkillRarity rarity) {
  NetworkData numbers;
  weapon.AddInfoNetworkData(rarity, numbers);
  return AimShootProperties::Of(numbers).Bullets();
}

}  // namespace

std::optional<WeaponExtra> ExtraOf(const BaseSkillBehaviour& weapon, SkillRarity rarity) {
  auto number = [](float value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", static_cast<double>(value));
    return std::string(text);
  };
  if (const auto* bomb = dynamic_cast<const BombSkillBehaviour*>(&weapon))
    return WeaponExtra{"radius", number(bomb->GetRadiusFromRarity(rarity))};
  if (const auto* roll = dynamic_cast<const BombRollSkillBehaviour*>(&weapon))
    return WeaponExtra{"radius", number(roll->GetRadiusFromRarity(rarity))};
  if (const auto* burst = dynamic_cast<const MachineGunSkillBehaviour*>(&weapon))
    return WeaponExtra{"bullets", std::to_string(BulletsOf(*burst, rarity))};
  if (const auto* shotgun = dynamic_cast<const ShotgunSkillBehaviour*>(&weapon))
    return WeaponExtra{"spread_angle", number(shotgun->GetAngleFromRarity(rarity)),
                       SkillAttributeUnit::Degrees};
  if (const auto* sniper = dynamic_cast<const SniperSkillBehaviour*>(&weapon))
    return WeaponExtra{"aim_duration", number(sniper->AimDurationInSeconds()), SkillAttributeUnit::Seconds};
  return std::nullopt;
}

// Tabs

void CharWeaponTooltipRarityView::Bind(Elements& elements) {
  elements.Find("Selection", _bgSelection);
  elements.Find("Outline", _bgOutline);
  elements.Find("Base", _bgBase);
  elements.Find("WeaponIcon", _weaponIcon);
}

void CharWeaponTooltipRarityView::Bound() {
  if (auto* button = Get<Button>()) button->OnClick.ConnectForever([this] { Selected(); });
}

void CharWeaponTooltipRarityView::Setup(const GameSkillsConfig& config, const SkillObject& weapon) {
  constexpr float darker = 0.82f;
  const std::string sprite = weapon.GetSpriteRarity(Rarity);
  _weaponIcon->Sprite = sprite;
  _weaponIcon->GetObject().SetActive(!sprite.empty());
  const Color color = config.GetRarityUiColor(Rarity);
  _bgBase->Color = color;
  _bgOutline->Color = {color.r * darker, color.g * darker, color.b * darker, color.a};
}

void CharWeaponTooltipRarityView::SetSelected(bool isSelected) {
  constexpr Vec3 small{0.8f, 0.8f, 1}, large{1.2f, 1.2f, 1};
  _bgSelection->SetActive(isSelected);
  _bgOutline->GetObject().SetActive(isSelected);
  _selectionTween.Kill();
  GetObject().SetLocalScale(isSelected ? small : Vec3{1, 1, 1});
  if (isSelected) _selectionTween = ScaleTo(GetObject(), large, 0.2).SetEase(Ease::InOutBack);
}

// The tooltip

void CharWeaponTooltipView::Bind(Elements& elements) {
  elements.Find("Title", _titleLabel);
  elements.Find("RarityLabel", _rarityLabel);
  elements.FindAll("RarityTab", _rarityViews);
  elements.Find("Cooldown", _cooldownCell);
  elements.Find("Range", _rangeCell);
  elements.Find("Damage", _damageCell);
  elements.Find("Extra", _extraCell);
}

void CharWeaponTooltipView::Bound() {
  for (const auto& tab : _rarityViews) tab->Selected.ConnectForever([this, tab] { ShowRarity(*tab); });
}

void CharWeaponTooltipView::Show(const RectTransform& attachPoint, const GameSkillsConfig& config,
                                 const BaseSkillBehaviour& weapon, int32_t level) {
  _gameSkillsConfig = &config;
  _skillBehaviour = &weapon;
  _level = level;
  const SkillObject& skill = config.GetFirstSubCategorySkillObject(weapon.Category());
  _titleLabel->Value = Localized(GetWorld(), "weapon_stats", {Localized(GetWorld(), skill.Name)});
  GetObject().SetActive(true);
  GetObject().SetPosition(attachPoint.Position());
  for (const auto& tab : _rarityViews) {
    tab->Setup(config, skill);
    if (tab->Rarity == SkillRarity::Legendary) ShowRarity(*tab);
  }
}

void CharWeaponTooltipView::ShowRarity(const CharWeaponTooltipRarityView& tab) {
  for (const auto& other : _rarityViews) other->SetSelected(other.Get() == &tab);
  const SkillRarity rarity = tab.Rarity;
  const BaseSkillBehaviour& weapon = *_skillBehaviour;
  _rarityLabel->Value = Localized(GetWorld(), std::string(LocalizationKeyForWeapon(rarity)));
  ShowValue(*_cooldownCell, NetworkDataType::Cooldown, weapon.GetCooldownInSecondsFromRarity(rarity) * 1000);
  ShowValue(*_rangeCell, NetworkDataType::Range, weapon.GetRangeFromRarity(rarity));
  ShowValue(*_damageCell, NetworkDataType::Damage,
            static_cast<float>(AtLevel(weapon.GetDamageFromRarity(rarity), _level)));

  const auto extra = ExtraOf(weapon, rarity);
  _extraCell->GetObject().SetActive(extra.has_value());
  if (!extra) return;
  _extraCell->Setup(_gameSkillsConfig->GetEmptyWeaponSprite(weapon.Category()),
                    Localized(GetWorld(), extra->Name));
  _extraCell->SetupValue(extra->Value, extra->Unit);
}

void CharWeaponTooltipView::ShowValue(CharStatAttributeCell& cell, NetworkDataType type, float value) const {
  const SkillAttributeMetadata look = _gameSkillsConfig->GetSkillAttributeMetadata(type);
  cell.SetupValue(SkillAttributeMetadataExtension::Value(look, value), look.Unit);
}

}  // namespace Skelder
