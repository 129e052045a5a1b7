#include "engine/Template.h"
#include "engine/net/ValueText.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/projectiles/AimInputSystems.h"
#include "skills/projectiles/BufferInputSystem.h"
#include "skills/projectiles/ProjectileController.h"
#include "skills/projectiles/ShootGameInputSystem.h"

namespace Skelder {

void RegisterProjectileComponents(ComponentRegistry& registry) {
  registry.Add<ProjectileController>();
  ShowInLog<ProjectileProperties>();
}

std::span<const InputSystemRow> ProjectileInputs() {
  constexpr auto Shot = CreateInputSystem<ProjectileGameInputSystem, ShootGameInput>;
  constexpr auto Lunge = CreateInputSystem<MeleeGameInputSystem, ShootGameInput>;
  static constexpr InputSystemRow Rows[] = {
      {InputType::Aim, CreateInputSystem<AimGameInputSystem, AimGameInput>},
      {InputType::AimHide, CreateInputSystem<AimHideGameInputSystem, AimHideGameInput>},
      {InputType::AimDynamic, CreateInputSystem<AimDynamicGameInputSystem, AimDynamicGameInput>},
      {InputType::AimHideDynamic, CreateInputSystem<AimHideDynamicGameInputSystem, AimHideDynamicGameInput>},
      {InputType::AimShoot, CreateInputSystem<AimShootGameInputSystem, AimShootGameInput>},
      {InputType::AimShootCancel, CreateInputSystem<AimShootCancelGameInputSystem, AimShootCancelGameInput>},
      {InputType::Buffer, CreateInputSystem<BufferInputSystem, BufferInput>},
      {InputType::Shoot, Shot, SkillSubCategory::None, SkillCategory::Bow},
      {InputType::Shoot, Shot, SkillSubCategory::None, SkillCategory::Gun},
      {InputType::Shoot, Shot, SkillSubCategory::None, SkillCategory::MachineGun},
      {InputType::Shoot, Shot, SkillSubCategory::None, SkillCategory::Spear},
      {InputType::Shoot, Lunge, SkillSubCategory::None, SkillCategory::Melee},
  };
  return Rows;
}

}  // namespace Skelder
