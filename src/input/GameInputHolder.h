#pragma once

#include "characters/MainPlayerCamera.h"
#include "core/StickerType.h"
#include "input/GameInputController.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class IAnalytics;

// All that the screen's controls can make the local player do. Does nothing if there is no player or no
// connection.
class GameInputHolder final : public NetworkBehaviourHolder<GameInputController> {
public:
  // `analytics` may be null.
  explicit GameInputHolder(IAnalytics* analytics) : _analytics(analytics) {}

  // An input was refused: the slot whose button should shake, and the reason.
  Signal<InventorySlotType, const std::string&> OnSlotError;

  void MoveInput(Vec2 direction);
  void LandingPositionInput(Vec3 position);
  void LandingStickerInput(StickerType type);
  void StickerInput(StickerType type);
  // These two return false if nothing can be used now.
  bool UsePotionInput();
  bool UseConsumableInput(InventorySlotType slot);

  // The special's button. A zero direction means the direction in which the player looks.
  void SpecialInputDown(Vec2 direction);
  void SpecialInputUp(Vec2 direction, float heldSeconds);
  void SpecialCanceled();

  // A weapon's button. The length of a direction says how far the stick is pushed, at most 1. Which functions
  // a weapon uses depends on its style: normal weapons, machine guns (AimShoot) and snipers (Dynamic).
  void AimInput(Vec2 direction, InventorySlotType slot, bool isCancelling, bool canUse);
  void AddStopAimingInput();
  void AddAimShootInput(Vec2 direction, InventorySlotType slot, bool canceled);
  void AddStopAimShootInput(InventorySlotType slot, Vec2 direction, bool canceled);
  void AddDynamicAimInput(Vec2 direction, InventorySlotType slot, bool canceled);
  void AddStopAimDynamicInput(InventorySlotType slot, bool canceled);
  void ShootInput(Vec2 direction, InventorySlotType slot, bool canceled);
  // A shot that is fired as soon as its weapon is ready. Returns false if it is refused.
  bool BufferInput(Ticks delay, Vec2 direction, InventorySlotType slot, bool canceled);
  void AutoAimInput(InventorySlotType slot);

protected:
  void OnBehaviourSet() override;

private:
  enum class Handing { Send, Validate, Repeated };
  bool ValidateInput() const;
  bool Add(const GameInput& input, Handing handing = Handing::Send);
  // Like Add, but if the input is refused, the special's button shakes.
  bool AddOrShake(const GameInput& input, Handing handing = Handing::Send);
  Vec2 SpecialDirection(Vec2 direction) const;
  void TellCameraOfShot(Vec2 direction, InventorySlotType slot);
  IMainPlayerCamera* Camera() const;

  IAnalytics* _analytics;
  Skelder::Tick _lastTickAim;
  Connection _slotErrors;
};

}  // namespace Skelder
