#include "skills/projectiles/SniperController.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/HitController.h"
#include "characters/MainPlayerCamera.h"
#include "characters/MovementController.h"
#include "engine/World.h"
#include "input/GameInputController.h"
#include "match/BiomeController.h"
#include "skills/SkillProfile.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

using enum NetworkDataType;

void SniperController::Setup(const SkillProfile& weapon) {
  constexpr float RangeInPicture = 10;

  _isHeld = true;
  _hasFired = false;
  float time = 1;
  GetObject().Each<IAimTimeModifier>([&](IAimTimeModifier& modifier) { time *= modifier.AimTimePercent(); });
  _initialAngle = weapon.Get<Angle, int16_t>();
  _maxTicks = weapon.Get<Duration>() * time * 0.06f;
  _maxTimeToAim = Ticks::TruncatedFromMilliseconds(weapon.Get<AimDuration>());
  // The server hears later of an aim than the player's client.
  bool hearsLate = Core().IsServer() && !Core().IsClient();
  _initialTick = Tick() - Ticks(hearsLate ? HitController::DelayOf(&GetObject()).Count / 2 : 0);

  // Use only the lock. A lower speed would take effect late, and would still hold the player after its shot.
  auto& movement = *Get<MovementController>();
  _movementLock = movement.HoldMovementLock();
  float range = weapon.Get<Range, float>();
  auto* camera = GetWorld().FindFirst<IMainPlayerCamera>();
  if (range > RangeInPicture && camera && movement.IsLocalPlayer()) {
    camera->SetZoomForRange(range);
    _zoom = Hold(movement, [](MovementController& player) {
      if (auto* zoomed = player.GetWorld().FindFirst<IMainPlayerCamera>()) zoomed->ResetZoom();
    });
  }
}

void SniperController::UpdateInput(const AimDynamicGameInput& aim) {
  _input = aim;
  _lastInputAt = Tick();
}

void SniperController::Release() {
  _isHeld = false;
  _movementLock.Release();
  _zoom.Release();
}

void SniperController::Destroy() {
  Release();
  GetWorld().Destroy(this);
}

float SniperController::CurrentAngle() const {
  return std::max(_initialAngle - _initialAngle * static_cast<float>(TickDiff()) / _maxTicks, 0.f);
}

bool SniperController::EndWarning() {
  constexpr Ticks Warned(60);
  if (Ticks(TickDiff()) <= _maxTimeToAim - Warned) return false;
  _warningCounter = (_warningCounter + 1) % 21;
  return _warningCounter < 10;
}

void SniperController::FixedUpdateLoop() {
  constexpr Ticks WithoutThumb(30);
  if (Get<HealthController>()->IsDead() || Tick() > _lastInputAt + WithoutThumb) return GiveUp();
  if (Get<BiomeController>()->CurrentBiome() == BiomeType::Water) {
    Get<GameInputController>()->AddInput(AimHideDynamicGameInput(_input.SlotType, true, {}), true);
    return Destroy();
  }
  // The player's client fires when the time is up. A modified client might not, and keep its narrow cone
  // forever.
  constexpr Ticks OnItsWay(60);
  if (Ticks(TickDiff()) > _maxTimeToAim + OnItsWay && !Core().IsClient()) return GiveUp();
  if (Ticks(TickDiff()) > _maxTimeToAim && Core().IsClient() && !std::exchange(_hasFired, true))
    FireByItself();
}

// Tell the other clients, because no input ends the aim, and they would show the laser forever.
void SniperController::GiveUp() {
  if (Core().IsServer()) Get<GameInputController>()->AddInput(AimHideGameInput(), false);
  Destroy();
}

void SniperController::FireByItself() {
  auto& inputs = *Get<GameInputController>();
  inputs.AddInput(AimHideDynamicGameInput(_input.SlotType, false, {}), true);
  inputs.AddInput(ShootGameInput(Tick(), _input.AimDir, _input.SlotType, {}, false), true);
}

}  // namespace Skelder
