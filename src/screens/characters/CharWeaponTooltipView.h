#pragma once

#include <optional>

#include "core/GameSkillsConfig.h"
#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "screens/characters/CharStatAttributeCell.h"
#include "skills/SkillBehaviours.h"

namespace Skelder {

// A tab: the weapon in one of its rarities.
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

// "objects/ui/CharWeaponTooltip.json": the numbers of a character's weapon in each rarity.
class CharWeaponTooltipView final : public BoundComponent {
public:
  // At that point. The weapon is shown in gold, with the damage of a character of that level.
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

// What is told only of weapons of one kind: the radius of a bomb, the spread of a shotgun.
struct WeaponExtra {
  std::string Name;  // text key
  std::string Value;
  SkillAttributeUnit Unit = SkillAttributeUnit::None;
  bool operator==(const WeaponExtra&) const = default;
};
std::optional<WeaponExtra> ExtraOf(const BaseSkillBehaviour& weapon, SkillRarity rarity);

}  // namespace Skelder
