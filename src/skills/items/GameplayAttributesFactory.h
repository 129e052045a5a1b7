#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "characters/PlayerProfile.h"

namespace Skelder {

class SceneObject;

// What items can change, beside the weapons' numbers in ItemWeaponPropertyData. The game's configuration uses
// these names.
enum class ItemAttribute {
  bonus_life,
  health_kit_amplifier,
  view_zoom_out,
  view_bush_radius,
  guards_dmg_bonus,
  ice_friction,
  speed_ground,
  speed_water,
  pickup_speed_consumable,
  pickup_speed_weapon,
  active_cd,
  active_cd_on_kill,
  redzone_invuln_time,
  stand_recover_hp_percentage,
  stand_recover_hp_start_delay,
  stand_recover_hp_delay_between,
};
constexpr auto EnumTable(ItemAttribute) {
  using enum ItemAttribute;
  return EnumNames<ItemAttribute>({{"bonus_life", bonus_life},
                                   {"health_kit_amplifier", health_kit_amplifier},
                                   {"view_zoom_out", view_zoom_out},
                                   {"view_bush_radius", view_bush_radius},
                                   {"guards_dmg_bonus", guards_dmg_bonus},
                                   {"ice_friction", ice_friction},
                                   {"speed_ground", speed_ground},
                                   {"speed_water", speed_water},
                                   {"pickup_speed_consumable", pickup_speed_consumable},
                                   {"pickup_speed_weapon", pickup_speed_weapon},
                                   {"active_cd", active_cd},
                                   {"active_cd_on_kill", active_cd_on_kill},
                                   {"redzone_invuln_time", redzone_invuln_time},
                                   {"stand_recover_hp_percentage", stand_recover_hp_percentage},
                                   {"stand_recover_hp_start_delay", stand_recover_hp_start_delay},
                                   {"stand_recover_hp_delay_between", stand_recover_hp_delay_between}});
}

// The effect of an item, from the game's configuration: the attribute that it changes, and by how much at
// each level.
struct ItemEffect {
  std::string Attribute;
  std::string Operation;  // "add" or "multiply"
  float Base = 0;         // the attribute's value before the first item changes it
  std::vector<float> StatByLevel;
};
using ItemEffects = std::function<std::vector<ItemEffect>(const std::string& itemKey)>;

// The combined effect of a loadout's items. If several items change the same attribute, the first one decides
// its base.
class GameplayAttributes {
public:
  GameplayAttributes() = default;
  // An item that is unknown or has no known effect is ignored and logged. A level above the last one counts
  // as the last.
  GameplayAttributes(const std::vector<PlayerProfile::Item>& items, const ItemEffects& effects);

  // Returns 0 for an attribute that no item changes.
  float operator[](ItemAttribute attribute) const;
  const std::vector<std::pair<std::string, float>>& Attributes() const { return _attributes; }

private:
  void Apply(const ItemEffect& effect, float value);
  std::vector<std::pair<std::string, float>> _attributes;
};

// Calculates the effects of a loadout's items. Used on the server and on all clients.
class IGameplayAttributesFactory {
public:
  virtual ~IGameplayAttributesFactory() = default;
  virtual void Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) = 0;
};

class GameplayAttributesFactory final : public IGameplayAttributesFactory {
public:
  explicit GameplayAttributesFactory(ItemEffects effects) : _effects(std::move(effects)) {}
  void Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) override;

private:
  const ItemEffects _effects;
};

}  // namespace Skelder
