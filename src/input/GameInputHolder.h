#pragma once

#include "characters/MainPlayerCamera.h"
#include "core/StickerType.h"
#include "input/GameInputController.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class IAnalytics;

// All that the screen's controls can make the local player do. Does nothing while there is none, or while the
// line is down.
class GameInputHolder final : public NetworkBehaviourHolder<GameInputController> {
public:
  // Without analytics nobody counts how players land.
  explicit GameInputHolder(IAnalytics* analytics) : _analytics(analytics) {}

  // Something was refused: the slot whose button shakes, and why.
  Signal<InventorySlotType, const std::string&> OnSlotError;

  void MoveInput(Vec2 direction);
  void LandingPositionInput(Vec3 position);
  void LandingStickerInput(StickerType type);
  void StickerInput(StickerType type);
  void UsePotionInput();
  void UseConsumableInput(InventorySlotType slot);

  // The special's button. Without a direction it goes where the player looks.
  void SpecialInputDown(Vec2 direction);
  void SpecialInputUp(Vec2 direction, float heldSeconds);
  void SpecialCanceled();

  // A weapon's button. Directions are as long as the stick is pushed, at most 1. Which of the aims a weapon
  // needs depends on its style: plain ones, machine guns (AimShoot) and snipers (Dynamic).
  void AimInput(Vec2 direction, InventorySlotType slot, bool isCancelling, bool canUse);
  void AddStopAimingInput();
  void AddAimShootInput(Vec2 direction, InventorySlotType slot, bool canceled);
  void AddStopAimShootInput(InventorySlotType slot, Vec2 direction, bool canceled);
  void AddDynamicAimInput(Vec2 direction, InventorySlotType slot, bool canceled);
  void AddStopAimDynamicInput(InventorySlotType slot, bool canceled);
  void ShootInput(Vec2 direction, InventorySlotType slot, bool canceled);
  // A shot that waits until its weapon is ready.
  void BufferInput(Ticks delay, Vec2 direction, InventorySlotType slot, bool canceled);
  void AutoAimInput(InventorySlotType slot);

protected:
  void OnBehaviourSet() override;

private:
  enum class Handing { Send, Validate, Repeated };
  bool ValidateInput() const;
  bool Add(const GameInput& input, Handing handing = Handing::Send);
  // The same, but a refusal shakes the special's button, whatever was pressed.
  bool AddOrShake(const GameInput& input, Handing handing = Handing::Send);
  Vec2 SpecialDirection(Vec2 direction) const;
  void TellCameraOfShot(Vec2 direction, InventorySlotType slot);
  IMainPlayerCamera* Camera() const;

  IAnalytics* _analytics;
  Skelder::Tick _lastTickAim;
  Connection _slotErrors;
};

}  // namespace Skelder
