#include "engine/Template.h"
#include "engine/net/ValueText.h"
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
  registry.Add<YieldToTeamController>();
  ShowInLog<LastingSpecial::Announcement>();
}

namespace {
// A special that is carried out by a component of the animal.
template <class Component, class System = LastingSpecialGameInputSystem>
constexpr InputSystemRow SpecialOf(SkillSubCategory special) {
  return {.Type = InputType::Special,
          .Create = CreateInputSystem<System, SpecialGameInput>,
          .Skill = special,
          .Component = TypeName<Component>(),
          .HasComponent = [](const SceneObject& player) { return player.Get<Component>() != nullptr; }};
}
}  // namespace

std::span<const InputSystemRow> SpecialInputs() {
  using enum SkillSubCategory;
  constexpr auto Cancel = CreateInputSystem<CancelSpecialGameInputSystem, CancelSkillGameInput>;
  static constexpr InputSystemRow Rows[] = {
      {InputType::Special, CreateInputSystem<DashSpecialGameInputSystem, SpecialGameInput>, Dash},
      {InputType::Special, CreateInputSystem<EggLandmineSpecialGameInputSystem, SpecialGameInput>,
       EggLandmineSpecial},
      SpecialOf<DoubleDashController, DoubleDashSpecialGameInputSystem>(DoubleDash),
      SpecialOf<ChargedDashController, ChargedDashSpecialGameInputSystem>(ChargedDash),
      {InputType::SpecialUp, CreateInputSystem<ChargedDashReleaseGameInputSystem, SpecialUpGameInput>,
       ChargedDash},
      SpecialOf<DashLifeStealSpecial>(DashLifeSteal),
      SpecialOf<GrassRecoveryController>(GrassRecoverySpecial),
      SpecialOf<ImmunityController>(Immunity),
      SpecialOf<InvisibilityController>(Invisibility),
      SpecialOf<JumpAttackController>(JumpAttack),
      SpecialOf<RoarBuffNetworkController>(RoarBuffSpecial),
      SpecialOf<RoarGunController>(RoarGunSpecial),
      SpecialOf<SlowShootController>(SlowShootSpecial),
      SpecialOf<WideRangeController>(WideRange),
      {InputType::CancelSkill, Cancel, Immunity},
      {InputType::CancelSkill, Cancel, Invisibility},
      {InputType::CancelSkill, Cancel, WideRange},
  };
  return Rows;
}

}  // namespace Skelder
