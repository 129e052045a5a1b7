#include "engine/Template.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/bombs/BombInputSystems.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/TimeBombController.h"

namespace Skelder {

void RegisterBombComponents(ComponentRegistry& registry) {
  registry.Add<TimeBombInflictDamageController>();
  registry.Add<BombProjectileController>();
}

std::span<const InputSystemRow> BombInputs() {
  using enum SkillSubCategory;
  static constexpr InputSystemRow Rows[] = {
      {InputType::Shoot, CreateInputSystem<BombInflictDamageGameInputSystem, ShootGameInput>, None,
       SkillCategory::Bomb},
      {InputType::Shoot, CreateInputSystem<BombRollDamageGameInputSystem, ShootGameInput>, None,
       SkillCategory::BombRoll},
  };
  return Rows;
}

}  // namespace Skelder
