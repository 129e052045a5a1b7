#include "skills/projectiles/BufferInputSystem.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "engine/World.h"
#include "input/GameInputController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// How early a shot may be released.
constexpr Ticks Earliest(30);

// What the weapon's button would have sent, had the weapon been ready.
void Release(SceneObject& player, const BufferInput& buffered, Ticks waitTime) {
  auto& inputs = *player.Get<GameInputController>();
  auto& inventory = *player.Get<GameInventoryController>();
  const InventorySlotType slot = buffered.SlotType;
  inventory.RemoveBufferedTimeFromSlot(slot);
  // The server fires its own shot: the owner's is for his eyes.
  constexpr bool OnlyHere = false;
  if (inventory.IsAimShootSkill(slot)) {
    inputs.AddInput(AimShootCancelGameInput(slot, buffered.ShootDir(), false, {}, true), OnlyHere);
    return;
  }
  if (inputs.IsClient()) {
    if (inventory.IsDynamicAimSkill(slot)) {
      inputs.AddInput(AimHideDynamicGameInput(slot, false, {}), true);
    } else {
      inputs.AddInput(AimHideGameInput(), true);
    }
  }
  inputs.AddInput(
      ShootGameInput(buffered.Tick + waitTime, buffered.ShootDir(), slot, buffered.ShootDelay, true),
      OnlyHere);
}

}  // namespace

bool BufferInputSystem::PreValidate(NetworkErrorType&) {
  const auto& inventory = *Get<GameInventoryController>();
  return !Get<HealthController>()->IsDead() && _input.ShootDir() != Vec2{} &&
         inventory.HasSkillInSlot(_input.SlotType) &&
         inventory.RemainingTimeToUseSkill(_input.SlotType) <= Earliest;
}

// The weapon needs what it needs, whatever the input says.
void BufferInputSystem::PreExecute() {
  auto& inventory = *Get<GameInventoryController>();
  _weaponReadyIn = inventory.RemainingTimeToUseSkillWithoutBufferMode(_input.SlotType);
  _waitTime = std::max(
      {std::min(_input.WaitTime, Earliest), inventory.RemainingTimeToUseSkill(_input.SlotType), Ticks(0)});
  inventory.AddBufferedTimeToSlot(_input.SlotType, _waitTime);
  inventory.UseSkillInSlot(_input.SlotType, _input.Tick, false);
}

void BufferInputSystem::ExecuteLogic() {
  Player().Add<BufferController>().SetupBuffer(
      _waitTime, _weaponReadyIn,
      [&player = Player(), input = _input, waitTime = _waitTime] { Release(player, input, waitTime); });
}

void BufferController::SetupBuffer(Ticks waitTime, Ticks weaponReadyIn, std::function<void()> action) {
  _releaseAfter = Tick() + waitTime;
  _readyAt = Tick() + weaponReadyIn;
  _action = std::move(action);
  _forcedUnlock =
      Get<GameInventoryController>()->OnBufferModeForcedUnlocked.Connect([this] { ForceRelease(); });
}

void BufferController::ForceRelease() {
  _releaseAfter = std::min(_releaseAfter, std::max(_readyAt, Tick()));
}

void BufferController::FixedUpdateLoop() {
  if (Get<HealthController>()->IsDead()) return GetWorld().Destroy(this);
  if (Tick() <= _releaseAfter) return;
  GetWorld().Destroy(this);
  _action();
}

}  // namespace Skelder
