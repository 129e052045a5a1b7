#include "engine/Template.h"
#include "input/GameInputSystemFactory.h"
#include "match/MatchComponents.h"
#include "skills/specials/Attacks.h"
#include "skills/specials/AttractController.h"
#include "skills/specials/ChargedDashController.h"
#include "skills/specials/DoubleDashController.h"
#include "skills/specials/KangarooSpawnerController.h"
#include "skills/specials/Passives.h"
#include "skills/specials/SpecialInputSystems.h"
#include "skills/specials/States.h"

namespace Skelder {

void RegisterSpecialComponents(ComponentRegistry& registry) {
  registry.Add<AttractController>();
  registry.Add<ChargedDashController>();
  registry.Add<DashLifeStealSpecial>();
  registry.Add<DoubleDashController>();
  registry.Add<GrassRecoveryController>();
  registry.Add<ImmunityController>();
  registry.Add<InvisibilityController>();
  registry.Add<JumpAttackController>();
  registry.Add<KangarooSpawnerController>();
  registry.Add<RageNetworkController>();
  registry.Add<RoarBuffNetworkController>();
  registry.Add<RoarGunController>();
  registry.Add<SlidePassiveController>();
  registry.Add<SlowMovementObserver>();
  registry.Add<SlowShootController>();
  registry.Add<WideRangeController>();
}

std::span<const InputSystemRow> SpecialInputs() {
  using enum SkillSubCategory;
  constexpr auto Lasting = CreateInputSystem<LastingSpecialGameInputSystem, SpecialGameInput>;
  constexpr auto Cancel = CreateInputSystem<CancelSpecialGameInputSystem, CancelSkillGameInput>;
  static constexpr InputSystemRow Rows[] = {
      {InputType::Special, CreateInputSystem<DashSpecialGameInputSystem, SpecialGameInput>, Dash},
      {InputType::Special, CreateInputSystem<DoubleDashSpecialGameInputSystem, SpecialGameInput>, DoubleDash},
      {InputType::Special, CreateInputSystem<EggLandmineSpecialGameInputSystem, SpecialGameInput>,
       EggLandmineSpecial},
      {InputType::Special, CreateInputSystem<ChargedDashSpecialGameInputSystem, SpecialGameInput>,
       ChargedDash},
      {InputType::SpecialUp, CreateInputSystem<ChargedDashReleaseGameInputSystem, SpecialUpGameInput>,
       ChargedDash},
      {InputType::Special, Lasting, DashLifeSteal},
      {InputType::Special, Lasting, GrassRecoverySpecial},
      {InputType::Special, Lasting, Immunity},
      {InputType::Special, Lasting, Invisibility},
      {InputType::Special, Lasting, JumpAttack},
      {InputType::Special, Lasting, RoarBuffSpecial},
      {InputType::Special, Lasting, RoarGunSpecial},
      {InputType::Special, Lasting, SlowShootSpecial},
      {InputType::Special, Lasting, WideRange},
      {InputType::CancelSkill, Cancel, Immunity},
      {InputType::CancelSkill, Cancel, Invisibility},
      {InputType::CancelSkill, Cancel, WideRange},
  };
  return Rows;
}

}  // namespace Skelder
