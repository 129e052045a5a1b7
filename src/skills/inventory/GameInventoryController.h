#pragma once

#include <array>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "characters/Health.h"
#include "characters/Movement.h"
#include "core/SoundTypes.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/SkillProfile.h"
#include "skills/inventory/InventoryObservers.h"
#include "skills/inventory/InventoryRules.h"
#include "skills/inventory/InventorySlotType.h"

namespace Skelder {

class BaseSkillBehaviour;
class GameInventoryController;
struct CharacterObject;

// One place of an inventory: the bytes travel, each side makes the skill from them.
struct SkillSlot {
  using Hook = void (GameInventoryController::*)(const ProfileDataStruct&);
  SkillSlot(GameInventoryController* owner, Hook hook);

  Synced<ProfileDataStruct> Data;
  std::optional<SkillProfile> Skill;
  SkillCategory Category = SkillCategory::None;  // of the skills that it takes
};

// Holds a player's, bot's or guard's special, three weapons, two consumables and two potions. The
// server puts skills in and takes them out, and decides about each use; the owner predicts it. A skill is
// asked for by its slot and never kept: the next change makes it anew.
class GameInventoryController : public GameNetworkBehaviour, public HealthObserver, public ILake {
public:
  GameInventoryController();

  static constexpr std::array WeaponsSlots = {InventorySlotType::FirstWeapon, InventorySlotType::SecondWeapon,
                                              InventorySlotType::ThirdWeapon};

  // Before the object wakes
  void SetBase(const CharacterObject& character);

  // Its slots. One that doesn't exist answers as an empty one.
  const SkillProfile* GetSkillInSlot(InventorySlotType slot) const;
  SkillProfile* GetSkillInSlot(InventorySlotType slot);
  bool HasSkillInSlot(InventorySlotType slot) const { return GetSkillInSlot(slot) != nullptr; }
  bool CanAddInSlot(InventorySlotType slot) const { return !HasSkillInSlot(slot); }
  std::vector<InventorySlotType> GetSlotsWithCategory(SkillCategory category) const;
  std::vector<InventorySlotType> GetFreeSlots(const std::vector<InventorySlotType>& slots) const;
  bool HasFreeSlotOfCategory(SkillCategory category) const {
    return !GetFreeSlots(GetSlotsWithCategory(category)).empty();
  }
  bool SupportsCategory(SkillCategory category) const { return !GetSlotsWithCategory(category).empty(); }
  SkillCategory GetSupportedCategory(InventorySlotType slot) const;
  // The first slot with a skill of that category; None when there is none.
  InventorySlotType GetAnySkillSlot(SkillCategory category) const;
  int GetWeaponsCount() const;

  // How its character uses weapons
  const BaseSkillBehaviour* GetWeaponBehaviour(SkillCategory category) const;  // null when it can't
  SoundEvent GetSoundEvent(SkillCategory weapon, SoundType type) const;
  SkillCategory GetWeaponStyle(SkillCategory category) const;
  SkillCategory GetWeaponStyle(InventorySlotType slot) const;  // None for an empty slot
  bool IsAimShootSkill(InventorySlotType slot) const {
    return GetWeaponStyle(slot) == SkillCategory::MachineGun;
  }
  bool IsDynamicAimSkill(InventorySlotType slot) const {
    return GetWeaponStyle(slot) == SkillCategory::Spear;
  }
  bool IsWeaponUnique(SkillCategory category) const;
  std::vector<SkillCategory> GetAvailableWeaponList() const;

  // A guard's fourth weapon is a spear, which takes the second slot. On the server, before the guard is
  // armed.
  void ChangeBehaviour(SkillCategory category);
  // The weapon that was taken up or fired last is in hand.
  void TakeInHand(InventorySlotType weapon) { _inHand = weapon; }  // server
  InventorySlotType InHand() const { return _inHand; }
  // Shows it anew. Only changes are told: whoever comes into range has its weapon already.
  void ForceChangeWeapon() const;

  // Adding and taking away, on the server
  // False when no slot takes it. `replaced` gets what lay there before.
  bool AddSkill(SkillProfile skill, std::optional<SkillProfile>* replaced = nullptr);
  void AddSkillInSlot(InventorySlotType slot, std::optional<SkillProfile> skill);
  void RemoveSkillInSlot(InventorySlotType slot) { AddSkillInSlot(slot, std::nullopt); }
  // The consumable or potion that its owner brings along. The server takes one.
  Command<SkillSubCategory> CmdAddInitialSkill{this, "CmdAddInitialSkill",
                                               &GameInventoryController::OnCmdAddInitialSkill};

  // Items on the ground ask these each step. The server decides; clients show how far the taking up has come.
  // Whether the item may be taken up now. On the server it also offers its owner an exchange.
  bool IsEligible(const SkillProfile& item);
  Ticks GetDroppableTicksToCollect(const SkillProfile& item) const;
  // The player has left the item, or has taken it up.
  void RemovePossibleExchange(SkillCategory category);
  // Fractions, which add up
  void DecreasePercentageToCollectWeapon(float fraction);
  void DecreasePercentageToCollectConsumable(float fraction);
  // The owner asks for an exchange that it was offered.
  void ForceInventoryExchange(InventorySlotType slot);
  bool InventoryForceExchange(InventorySlotType slot) const {
    return _exchanges.Asked & InventoryRules::MaskOf(slot);
  }
  bool InventoryPossibleExchange(InventorySlotType slot) const {
    return _exchanges.Possible & InventoryRules::MaskOf(slot);
  }

  // Using. Weapons must be free for 30 ticks less to be aimed than to be used.
  bool CanUseSkill(InventorySlotType slot) const;
  bool CanAimSkill(InventorySlotType slot, Ticks useAsBuffer = Ticks(-1), bool ignoreLocked = false) const;
  bool CanCancelSkill(InventorySlotType slot) const;
  bool CanCancelSkillInSlotByStartMoving(InventorySlotType slot) const;
  bool IsJoystickEnabledSkill(InventorySlotType slot) const;
  // A shot that waits for its weapon is fired `queuedFor` later; the cooldown runs from then on.
  void UseSkillInSlot(InventorySlotType slot, Skelder::Tick usedAt, bool removeAfterUse,
                      Ticks queuedFor = {});
  bool IsDynamicSkillInUse(SkillSubCategory special) const;
  int32_t GetSkillUsedId(InventorySlotType slot) const { return Find(slot) ? _usedSkillId[Index(slot)] : 0; }

  // Cooldowns
  Ticks RemainingTimeToUseSkill(InventorySlotType slot) const;
  Ticks RemainingTimeToUseSkillWithoutBufferMode(InventorySlotType slot) const;
  bool HasCooldown(InventorySlotType slot) const;
  Ticks GetCooldownTicks(InventorySlotType slot) const;
  float GetCooldownTimePercentLeft(InventorySlotType slot) const;
  // Server, and told to the owner: from when on the slot's skill is free. For specials that last.
  void SetTick(InventorySlotType slot, Skelder::Tick tick);
  // Server: sends the owner the slot's cooldown as it is here. An owner begins a cooldown with each use, even
  // with one that the server refuses, and has forgotten them all after coming back.
  void SendCooldown(InventorySlotType slot);
  void SendCooldowns();
  // A reduction is a fraction of 255.
  void ApplyCooldownReduction(uint8_t reduction, const std::vector<InventorySlotType>& slots);
  void ReduceSpecialCooldown(uint8_t reduction);  // server, and told to the owner

  // Holding it back. Each side keeps its own locks, so a lock is taken on all of them.
  bool IsLocked() const;
  void LockInventory(Ticks ticks);
  // "Buffer mode" is the time of a lunge: skills can be aimed, and a shot waits until the lunge is over.
  void SetInventoryToBufferMode(Ticks ticks);
  bool IsInventoryInBufferMode() const { return Tick() < _inventoryInBufferModeTime; }
  void ForceUnlockBufferMode();
  // Runs once, when buffer mode is broken off.
  Signal<> OnBufferModeForcedUnlocked;
  // How early a weapon may be released, to be fired when it is ready.
  static constexpr Ticks EarliestRelease{30};
  // How much later than it was used the slot's weapon has been fired, or will be.
  void AddBufferedTimeToSlot(InventorySlotType slot, Ticks ticks);
  void RemoveBufferedTimeFromSlot(InventorySlotType slot) { AddBufferedTimeToSlot(slot, {}); }

  // Added to the range of all weapons while a special lasts
  void SetRangeWeaponModifier(int16_t value);  // server
  int16_t RangeWeaponModifier() const { return _rangeWeaponModifier; }
  // How far an aim of full length leads. Time bombs go as far as their aim is long.
  float AimRange(InventorySlotType slot) const;

  // On clients, whenever a slot changes: the new skill and the old one, either may be none.
  Signal<const SkillProfile*, const SkillProfile*> OnAddSkill;

  void StartSwimming() override { _inventoryLocked++; }
  void StopSwimming() override { _inventoryLocked--; }
  // The knocked-down lose all but their special; the dead leave copies of what they had.
  void OnGround(SceneObject* attacker) override;
  void OnDied(SceneObject* attacker) override;

protected:
  void StartCallback() override;

private:
  static size_t Index(InventorySlotType slot) { return static_cast<size_t>(slot); }
  SkillSlot* Find(InventorySlotType slot);
  const SkillSlot* Find(InventorySlotType slot) const;
  void ReadSkill(InventorySlotType type, const ProfileDataStruct& data);

  template <InventorySlotType Slot>
  void OnChange(const ProfileDataStruct& data) {
    OnChangeSlot(Slot, data);
  }
  void OnChangeSlot(InventorySlotType slot, const ProfileDataStruct& data);
  template <size_t... Slot>
  static std::array<SkillSlot, 8> MakeSlots(GameInventoryController* owner, std::index_sequence<Slot...>);

  std::vector<InventoryRules::Place> PlacesFor(SkillCategory category) const;
  void OnCmdAddInitialSkill(SkillSubCategory consumable);
  void OnCmdForceInventoryExchange(InventorySlotType slot);
  void OnPossibleExchange(InventoryRules::SlotMask possible) { _exchanges.Possible = possible; }
  void SetPossibleExchange(InventoryRules::SlotMask possible);
  void ResetForceExchange();
  void DropAll();

  InventoryRules::Readiness ReadinessOf(InventorySlotType slot) const;
  Skelder::Tick AvailableAt(InventorySlotType slot) const;
  Ticks LockedFor() const;
  Ticks BufferedTicks(InventorySlotType slot) const {
    return Find(slot) ? _bufferedTicks[Index(slot)] : Ticks();
  }
  // How long ago a use can have been made that the server hears of now.
  Ticks MostDelay() const;
  uint8_t GetCooldownReductionPercent(InventorySlotType slot) const;
  void OnSyncUseSkill(InventorySlotType slot, Skelder::Tick usedAt, uint8_t reduction);
  void SetTickHere(InventorySlotType slot, Skelder::Tick tick);
  void OnCooldown(InventorySlotType slot, Deadline availableAt, Ticks buffered);
  void ReduceSpecialCooldownHere(uint8_t reduction);

  std::array<SkillSlot, 8> _slots;
  // Fractions of 255
  Synced<uint8_t> _decreasedPercentageToCollectWeapon{this}, _decreasedPercentageToCollectConsumable{this};
  Synced<int16_t> _rangeWeaponModifier{this};
  Synced<InventorySlotType> _inHand{this};

  Command<InventorySlotType> CmdForceInventoryExchange{this, "CmdForceInventoryExchange",
                                                       &GameInventoryController::OnCmdForceInventoryExchange};
  TargetRpc<InventoryRules::SlotMask> TargetRpcUpdateInventoryPossibleExchange{
      this, "TargetRpcUpdateInventoryPossibleExchange", &GameInventoryController::OnPossibleExchange};
  TargetRpc<> TargetRpcResetInventoryForceExchange{this, "TargetRpcResetInventoryForceExchange",
                                                   &GameInventoryController::ResetForceExchange};

  TargetRpc<InventorySlotType, Skelder::Tick, uint8_t> TargetRpcSyncUseSkill{
      this, "TargetRpcSyncUseSkill", &GameInventoryController::OnSyncUseSkill};
  TargetRpc<InventorySlotType, Skelder::Tick> TargetRpcSetTick{this, "TargetRpcSetTick",
                                                               &GameInventoryController::SetTickHere};
  TargetRpc<InventorySlotType, Deadline, Ticks> TargetRpcCooldown{this, "TargetRpcCooldown",
                                                                  &GameInventoryController::OnCooldown};
  TargetRpc<uint8_t> TargetRpcReduceSpecialCooldown{this, "TargetRpcReduceSpecialCooldown",
                                                    &GameInventoryController::ReduceSpecialCooldownHere};

  SkillSubCategory _special = SkillSubCategory::None;
  std::vector<std::shared_ptr<const BaseSkillBehaviour>> _weapons;  // how its character uses each kind
  InventoryRules::Exchanges _exchanges;
  bool _addInitialSkillCalled = false;
  std::array<int32_t, 9> _usedSkillId{};  // by slot
  std::array<Ticks, 9> _bufferedTicks{};
  int32_t _inventoryLocked = 0;                                    // while it swims
  Skelder::Tick _unlockInventoryTime, _inventoryInBufferModeTime;  // when each is over
};

}  // namespace Skelder
