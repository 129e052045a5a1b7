#pragma once

#include "engine/Math.h"
#include "skills/SkillTypes.h"
#include "skills/inventory/InventorySlotType.h"

// How a player's aim is shown: the weapon in its hands, and the hint on the ground.
namespace Skelder {

class SceneObject;
class SkillProfile;

// Turns and changes the weapon that its player holds. A `skill` of none is an empty hand.
class IAimWeapon {
public:
  virtual ~IAimWeapon() = default;
  virtual void StopAimRotationImmediately() = 0;
  virtual void StopAimRotation() = 0;
  virtual void UpdateAimRotation(const SkillProfile& skill, Vec2 direction) = 0;
  virtual void ForceAimRotation(Vec2 direction) = 0;
  virtual void LockAllRotationsChange() = 0;
  virtual void UnlockAllRotationChange() = 0;
  // `forceCreate`: the model anew, even if the same weapon is in hand.
  virtual void UpdateWeapon(InventorySlotType slot, const SkillProfile* skill, bool forceCreate) = 0;
  virtual void LockWeaponChange() = 0;
  virtual void UnlockWeaponChange() = 0;
  virtual void CancelDynamicAim() = 0;
};

// Describes an aim to whoever draws it. Some skills add to it.
struct SkillHintProperties {
  SkillHintProperties(Vec2 direction, bool isCancelling, bool canUse)
      : Direction(direction), IsCancelling(isCancelling), CanUse(canUse) {}
  virtual ~SkillHintProperties() = default;

  Vec2 Direction;  // as long as the stick is pushed, at most 1
  bool IsCancelling, CanUse;
};
struct SniperHintProperties final : SkillHintProperties {
  SniperHintProperties(Vec2 direction, bool isCancelling, bool canUse, bool endWarning, bool hasLaser,
                       bool hasLocalLaser)
      : SkillHintProperties(direction, isCancelling, canUse),
        EndWarning(endWarning),
        HasLaser(hasLaser),
        HasLocalLaser(hasLocalLaser) {}

  bool EndWarning;     // true while the aim is not about to be lost
  bool HasLaser;       // another player's
  bool HasLocalLaser;  // the own one
};
struct ChameleonTongueHintProperties final : SkillHintProperties {
  ChameleonTongueHintProperties(Vec2 direction, float distance)
      : SkillHintProperties(direction, false, true), Distance(distance) {}

  float Distance;
};

// Draws the hint of a skill that its player aims. An aim calls it anew on each change.
class IHintWeapon {
public:
  virtual ~IHintWeapon() = default;
  virtual void ShowHint(const SkillProfile& skill, const SkillHintProperties& properties) = 0;
  virtual void HideAllHints() = 0;
  virtual void HideHint(SkillCategory category, SkillSubCategory subCategory) = 0;
};

// The weapon comes to rest, and its hint goes. Enemies see a sniper's laser.
void StopAiming(SceneObject& player);

}  // namespace Skelder
