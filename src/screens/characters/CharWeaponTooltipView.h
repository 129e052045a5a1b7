#pragma once

#include <optional>

#include "core/GameSkillsConfig.h"
#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "screens/characters/CharStatAttributeCell.h"
#include "skills/SkillBehaviours.h"

namespace Skelder {

// A tab for one rarity of a weapon.
class CharWeaponTooltipRarityView final : public BoundComponent {
public:
  void Setup(const GameSkillsConfig& config, const SkillObject& weapon);
  void SetSelected(bool isSelected);

  Signal<> Selected;
  SkillRarity Rarity = SkillRarity::None;
  static constexpr auto Fields = FieldList(Field("Rarity", &CharWeaponTooltipRarityView::Rarity));

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<SceneObject> _bgSelection;
  Ref<Image> _bgOutline, _bgBase, _weaponIcon;
  Tween _selectionTween;
};

// "objects/ui/CharWeaponTooltip.json": shows the numbers of a character's weapon in each rarity.
class CharWeaponTooltipView final : public BoundComponent {
public:
  // Shows it at this point, with the gold rarity selected and the damage of a character with this level.
  void Show(const RectTransform& attachPoint, const GameSkillsConfig& config,
            const BaseSkillBehaviour& weapon, int32_t level);
  void Hide() { GetObject().SetActive(false); }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void ShowRarity(const CharWeaponTooltipRarityView& tab);
  void ShowValue(CharStatAttributeCell& cell, NetworkDataType type, float value) const;

  Ref<Text> _titleLabel, _rarityLabel;
  std::vector<Ref<CharWeaponTooltipRarityView>> _rarityViews;  // from common to unique
  Ref<CharStatAttributeCell> _cooldownCell, _rangeCell, _damageCell, _extraCell;
  const GameSkillsConfig* _gameSkillsConfig = nullptr;
  const BaseSkillBehaviour* _skillBehaviour = nullptr;
  int32_t _level = 0;
};

// A value that only one kind of weapon has, such as the radius of a bomb or the angle of a shotgun.
struct WeaponExtra {
  std::string Name;  // key of a text
  std::string Value;
  SkillAttributeUnit Unit = SkillAttributeUnit::None;
  bool operator==(const WeaponExtra&) const = default;
};
std::optional<WeaponExtra> ExtraOf(const BaseSkillBehaviour& weapon, SkillRarity rarity);

}  // namespace Skelder
