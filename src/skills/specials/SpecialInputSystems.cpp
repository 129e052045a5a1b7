#include "skills/specials/SpecialInputSystems.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/placed/EggLandmineController.h"
#include "skills/specials/ChargedDashController.h"
#include "skills/specials/DoubleDashController.h"
#include "skills/specials/LastingSpecial.h"

namespace Skelder {

using enum NetworkDataType;

bool SpecialGameInputSystem::PreValidate(NetworkErrorType&) {
  if (Get<HealthController>()->IsDead()) return Refuse("the player is down");
  return Get<GameInventoryController>()->CanUseSkill(InventorySlotType::Special) ||
         Refuse("the special isn't ready");
}

void SpecialGameInputSystem::PreExecute() {
  Get<GameInventoryController>()->UseSkillInSlot(InventorySlotType::Special, _input.InputTick, false);
}

bool SpecialGameInputSystem::Validate(NetworkErrorType& error) {
  if (!GameInputSystem::Validate(error)) return false;
  return !Get<HealthController>()->IsDead() || Refuse("the player is down");
}

void SpecialGameInputSystem::ExecuteLogic() {
  const SkillProfile* skill = Get<GameInventoryController>()->GetSkillInSlot(InventorySlotType::Special);
  if (!skill) return;
  if (Core().IsServer())
    Player().Each<ISpecialServer>(
        [&](ISpecialServer& observer) { observer.OnSpecialUsed(skill->SubCategory()); });
  Act(*skill);
}

void SpecialGameInputSystem::StartSpecial(const char* name, float seconds) const {
  Player().Each<ISpecial>(
      [&](ISpecial& observer) { observer.StartSpecial(SpecialProperties(name, seconds)); });
}

void DashSpecialGameInputSystem::Act(const SkillProfile& skill) {
  Get<MovementController>()->AddForce(ToVector3(_input.MoveDir()) * skill.Get<Dash>(),
                                      Core().GameLoop->Tick(), MovementForceType::Dash);
}

void DoubleDashSpecialGameInputSystem::Act(const SkillProfile& skill) {
  if (auto* dashes = Get<DoubleDashController>())
    dashes->Setup({.TicksDuration = Ticks::RoundedUpFromMilliseconds(skill.Get<Duration>()),
                   .Direction = _input.MoveDir(),
                   .Speed = skill.Get<Dash>()});
}

void EggLandmineSpecialGameInputSystem::Act(const SkillProfile& skill) {
  if (!Core().IsServer()) return;
  SceneObject& egg = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::EggLandmineController, Player().Position());
  egg.Get<EggLandmineController>()->Setup(skill.Get<Damage>(), skill.Get<Heal>(), Player());
  ServerSpawnController::Of(egg.GetWorld()).SpawnObject(egg);
}

bool LastingSpecialGameInputSystem::PreValidate(NetworkErrorType& error) {
  if (!SpecialGameInputSystem::PreValidate(error)) return false;
  auto* special = Get<LastingSpecial>();
  if (!special) return Refuse("its animal's template lacks the special's component");
  return special->CanBegin() || Refuse("the special can't begin here and now");
}

void LastingSpecialGameInputSystem::PreExecute() {
  SpecialGameInputSystem::PreExecute();
  if (Core().IsServer()) Get<LastingSpecial>()->Prepare({ExecutionTick, _input.MoveDir()});
}

void LastingSpecialGameInputSystem::Act(const SkillProfile&) {
  if (auto* special = Get<LastingSpecial>()) special->Begin({ExecutionTick, _input.MoveDir()});
}

void ChargedDashReleaseGameInputSystem::Act(const SkillProfile&) {
  if (auto* dash = Get<ChargedDashController>()) dash->Release(ExecutionTick, _input.MoveDir(), _held);
}

bool CancelSpecialGameInputSystem::PreValidate(NetworkErrorType&) {
  auto* special = Get<LastingSpecial>();
  return (special && special->IsActive()) || Refuse("no special runs");
}

void CancelSpecialGameInputSystem::ExecuteLogic() {
  if (auto* special = Get<LastingSpecial>()) special->End();
}

}  // namespace Skelder
