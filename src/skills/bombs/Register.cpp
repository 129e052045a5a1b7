/*
 * Makes the bomb, boomerang and burning-ground components known to the registry, and supplies the
 * table that ties three skill categories to the input systems that handle shooting with them.
 */
#include "engine/Template.h"
#include "engine/net/ValueText.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/bombs/BombInputSystems.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/FireAreaDamageController.h"
#include "skills/bombs/TimeBombController.h"

namespace Skelder {

void RegisterBombComponents(ComponentRegistry& registry) {
  registry.Add<TimeBombInflictDamageController>();
  registry.Add<TimeBombMolotovController>();
  registry.Add<BombProjectileController>();
  registry.Add<BoomerangController>();
  registry.Add<FireAreaDamageController>();
  ShowInLog<BoomerangProperties, FireAreaDamageProperties, TimeBombProperties>();
}

std::span<const InputSystemRow> BombInputs() {
  using enum SkillSubCategory;
  // The rows are static because the caller gets only a span, which doesn't own them. An ordinary
  // local array would be gone once the function returns, and the span would point to nothing.
  static constexpr InputSystemRow Rows[] = {
      {InputType::Shoot, CreateInputSystem<BombInflictDamageGameInputSystem, ShootGameInput>, None,
       SkillCategory::Bomb},
      {InputType::Shoot, CreateInputSystem<BombRollDamageGameInputSystem, ShootGameInput>, None,
       SkillCategory::BombRoll},
      {InputType::Shoot, CreateInputSystem<BoomerangGameInputSystem, ShootGameInput>, None,
       SkillCategory::Boomerang},
  };
  return Rows;
}

}  // namespace Skelder
