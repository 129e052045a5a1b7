#pragma once

#include "engine/Math.h"
#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// Shows a player's aim: the weapon in its hands, and the hint on the ground.
namespace Skelder {

class SceneObject;
class SkillProfile;

// Turns the weapon in its player's hands and exchanges it. If `skill` is null, the hands are empty.
class IAimWeapon {
public:
  virtual ~IAimWeapon() = default;
  virtual void StopAimRotationImmediately() = 0;
  virtual void StopAimRotation() = 0;
  virtual void UpdateAimRotation(const SkillProfile& skill, Vec2 direction) = 0;
  virtual void ForceAimRotation(Vec2 direction) = 0;
  virtual void LockAllRotationsChange() = 0;
  virtual void UnlockAllRotationChange() = 0;
  // With `forceCreate`, the model is created anew even if it is the same weapon.
  virtual void UpdateWeapon(InventorySlotType slot, const SkillProfile* skill, bool forceCreate) = 0;
  virtual void LockWeaponChange() = 0;
  virtual void UnlockWeaponChange() = 0;
  virtual void CancelDynamicAim() = 0;
};

// How an aim should be drawn. Some skills add something to it.
struct SkillHintProperties {
  SkillHintProperties(Vec2 direction, bool isCancelling, bool canUse)
      : Direction(direction), IsCancelling(isCancelling), CanUse(canUse) {}
  virtual ~SkillHintProperties() = default;

  Vec2 Direction;  // how far the stick is pushed, at most 1
  bool IsCancelling, CanUse;
};
struct SniperHintProperties final : SkillHintProperties {
  SniperHintProperties(Vec2 direction, bool isCancelling, bool canUse, bool endWarning, bool hasLaser,
                       bool hasLocalLaser)
      : SkillHintProperties(direction, isCancelling, canUse),
        EndWarning(endWarning),
        HasLaser(hasLaser),
        HasLocalLaser(hasLocalLaser) {}

  bool EndWarning;     // false shortly before the aim is lost
  bool HasLaser;       // the laser of another player
  bool HasLocalLaser;  // the laser of the local player
};
struct ChameleonTongueHintProperties final : SkillHintProperties {
  ChameleonTongueHintProperties(Vec2 direction, float distance)
      : SkillHintProperties(direction, false, true), Distance(distance) {}

  float Distance;
};

// Draws the hint for a skill with which its player aims. Called anew for each change of the aim.
class IHintWeapon {
public:
  virtual ~IHintWeapon() = default;
  virtual void ShowHint(const SkillProfile& skill, const SkillHintProperties& properties) = 0;
  virtual void HideAllHints() = 0;
  virtual void HideHint(SkillCategory category, SkillSubCategory subCategory) = 0;
};

// Ends the player's aim: the weapon points ahead again, and the hint and a sniper's laser disappear.
void StopAiming(SceneObject& player);

}  // namespace Skelder
