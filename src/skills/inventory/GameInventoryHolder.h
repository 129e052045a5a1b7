#pragma once

#include "net/NetworkBehaviourHolder.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

class IAnalytics;

// Gives renderers, sounds and screens access to the main player's inventory. Without a player, all slots are
// empty. Skills can only be used if the main player is the client's own, and not one that it watches.
class GameInventoryHolder final : public NetworkBehaviourHolder<GameInventoryController> {
  using Inventory = GameInventoryController;
  using Slot = InventorySlotType;

public:
  // `analytics` may be null.
  explicit GameInventoryHolder(IAnalytics* analytics) : _analytics(analytics) {}

  bool HasSkillInSlot(Slot slot) const { return Ask(false, &Inventory::HasSkillInSlot, slot); }
  const SkillProfile* GetSkillProfileInSlot(Slot slot) const {
    return Behaviour() ? std::as_const(*Behaviour()).GetSkillInSlot(slot) : nullptr;
  }
  Ticks GetCooldownTicks(Slot slot) const { return Ask(Ticks(), &Inventory::GetCooldownTicks, slot); }
  float GetCooldownTimePercentLeft(Slot slot) const {
    return Ask(0.f, &Inventory::GetCooldownTimePercentLeft, slot);
  }
  Ticks RemainingTimeToUseSkill(Slot slot) const {
    return Ask(Ticks(), &Inventory::RemainingTimeToUseSkill, slot);
  }
  SkillCategory GetWeaponStyle(SkillCategory weapon) const {
    return Behaviour() ? Behaviour()->GetWeaponStyle(weapon) : weapon;
  }
  bool IsWeaponUnique(SkillCategory weapon) const { return Ask(false, &Inventory::IsWeaponUnique, weapon); }
  std::vector<SkillCategory> GetAvailableWeapons() const {
    return Behaviour() ? Behaviour()->GetAvailableWeaponList() : std::vector<SkillCategory>();
  }
  SoundEvent GetSoundEvent(SkillCategory weapon, SoundType type) const {
    return Behaviour() ? Behaviour()->GetSoundEvent(weapon, type) : SoundEvent();
  }

  // False unless this is the client's own player.
  bool CanUseSkillInSlot(Slot slot) const { return IsLocal() && Behaviour()->CanUseSkill(slot); }
  bool CanAimSkillInSlot(Slot slot) const { return IsLocal() && Behaviour()->CanAimSkill(slot); }
  bool CanCancelSkillInSlot(Slot slot) const { return IsLocal() && Behaviour()->CanCancelSkill(slot); }
  bool CanCancelSkillInSlotByStartMoving(Slot slot) const {
    return IsLocal() && Behaviour()->CanCancelSkillInSlotByStartMoving(slot);
  }
  bool IsAimShootSkill(Slot slot) const { return IsLocal() && Behaviour()->IsAimShootSkill(slot); }
  bool IsDynamicAimSkill(Slot slot) const { return IsLocal() && Behaviour()->IsDynamicAimSkill(slot); }

  // True if the player stands on an item for which it must give up the skill in this slot.
  bool GetInventoryForceExchange(Slot slot) const {
    return Ask(false, &Inventory::InventoryForceExchange, slot);
  }
  bool GetInventoryPossibleExchange(Slot slot) const {
    return Ask(false, &Inventory::InventoryPossibleExchange, slot);
  }
  void ForceInventoryExchange(Slot slot) {
    if (Behaviour()) Behaviour()->ForceInventoryExchange(slot);
  }

protected:
  void OnBehaviourSet() override;

private:
  template <class Result, class Arg>
  Result Ask(Result without, Result (Inventory::*question)(Arg) const, Arg arg) const {
    return Behaviour() ? (Behaviour()->*question)(arg) : without;
  }
  void OnAddSkill(const SkillProfile* skill);

  IAnalytics* _analytics;
  Connection _collecting;
};

}  // namespace Skelder
