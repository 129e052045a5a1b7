#pragma once

#include <vector>

#include "characters/Health.h"
#include "core/GameBehaviour.h"
#include "skills/SkillsConfigObject.h"
#include "skills/inventory/InventorySlotType.h"

// Components that make a defeated player drop something besides its inventory.
namespace Skelder {

struct DropSkill {
  Asset<SkillObject> Skill;
  SkillRarity Rarity = SkillRarity::None;
  static constexpr auto Fields =
      FieldList(Field("Skill", &DropSkill::Skill), Field("Rarity", &DropSkill::Rarity));
};

// Always drops the same items, and only once: when the player is knocked down, or dies in a match without
// teams.
class DropOnDieController final : public GameBehaviour, public HealthObserver {
public:
  void ClearDrops() { _skillsToDrop.clear(); }

  void OnGround(SceneObject*) override { Drop(); }
  void OnDied(SceneObject*) override;

protected:
  void ValuesSet() override;

private:
  void Drop();

  std::vector<DropSkill> _skillsToDrop;
  bool _dropped = false;

public:
  static constexpr auto Fields = FieldList(Field("SkillsToDrop", &DropOnDieController::_skillsToDrop));
};

// Drops one weapon that the attacker can use.
class DropOnDieRandomRarityController final : public GameBehaviour, public HealthObserver {
public:
  void OnDied(SceneObject* attacker) override;

private:
  std::optional<SkillProfile> SelectDrop(SceneObject& attacker) const;

  RarityIntDictionary _weights;
  std::vector<InventorySlotType> _slots{InventorySlotType::FirstWeapon, InventorySlotType::SecondWeapon,
                                        InventorySlotType::ThirdWeapon};

public:
  static constexpr auto Fields = FieldList(Field("Weights", &DropOnDieRandomRarityController::_weights),
                                           Field("Slots", &DropOnDieRandomRarityController::_slots));
};

}  // namespace Skelder
