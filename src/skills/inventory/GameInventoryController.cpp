#include "skills/inventory/GameInventoryController.h"

#include <algorithm>
#include <cmath>

#include "characters/PlayerLatencyController.h"
#include "core/GameConfig.h"
#include "engine/Numbers.h"
#include "skills/Aim.h"

namespace Skelder {

namespace {

using NetworkDataType::Cooldown;

// How much earlier than a weapon is ready it may be aimed.
constexpr Ticks AimsBeforeReady{30};
// The most delay that the server grants a use.
constexpr Ticks UseSkillTickTolerance{24};

constexpr InventorySlotType AllSlots[] = {
    InventorySlotType::Special,     InventorySlotType::FirstWeapon,     InventorySlotType::SecondWeapon,
    InventorySlotType::ThirdWeapon, InventorySlotType::FirstConsumable, InventorySlotType::SecondConsumable,
    InventorySlotType::FirstPotion, InventorySlotType::SecondPotion};

bool IsWeaponSlot(InventorySlotType slot) {
  return std::ranges::find(GameInventoryController::WeaponsSlots, slot) !=
         GameInventoryController::WeaponsSlots.end();
}

// Specials whose cooldown begins only when their effect ends.
bool HasDynamicCooldown(SkillSubCategory special) {
  using enum SkillSubCategory;
  return special == Invisibility || special == Immunity || special == WideRange || special == SlideSpecial;
}

}  // namespace

SkillSlot::SkillSlot(GameInventoryController* owner, Hook hook) : Data(owner, hook) {}

template <size_t... Slot>
std::array<SkillSlot, 8> GameInventoryController::MakeSlots(GameInventoryController* owner,
                                                            std::index_sequence<Slot...>) {
  return {SkillSlot(owner, &GameInventoryController::OnChange<AllSlots[Slot]>)...};
}

GameInventoryController::GameInventoryController() : _slots(MakeSlots(this, std::make_index_sequence<8>())) {}

void GameInventoryController::SetBase(const CharacterObject& character) {
  _special = character.Special;
  for (size_t i = 0; i < _slots.size(); i++) {
    _slots[i].Category = character.SlotCategories.at(i);
    bool isWeapon = IsWeaponSlot(AllSlots[i]) && i - 1 < character.Weapons.size();
    if (isWeapon) _slots[i].Behaviour = character.Weapons[i - 1];
  }
}

void GameInventoryController::StartCallback() {
  const auto& skills = Core().Match.GameConfig;
  if (IsServer() && skills && _special != SkillSubCategory::None) {
    const SkillObject& special = skills->SkillsConfig.GetSkillObject(SkillCategory::Special, _special);
    if (auto skill = special.GetSkillProfile(SkillRarity::None)) AddSkill(std::move(*skill));
  }
  for (SkillSlot& slot : _slots) slot.Skill = ReadSkill(slot.Data);
}

std::optional<SkillProfile> GameInventoryController::ReadSkill(const ProfileDataStruct& data) const {
  if (data.IsEmpty()) return std::nullopt;
  return SkillProfile(data, Tick());
}

void GameInventoryController::OnChangeSlot(InventorySlotType type, const ProfileDataStruct& data) {
  SkillSlot& slot = *Find(type);
  std::optional<SkillProfile> skill = ReadSkill(data);
  std::optional<SkillProfile> old = std::exchange(slot.Skill, std::move(skill));
  const SkillProfile* newSkill = slot.Skill ? &*slot.Skill : nullptr;
  const SkillProfile* oldSkill = old ? &*old : nullptr;
  OnAddSkill(newSkill, oldSkill);
  GetObject().Each<IInventory>([&](IInventory& observer) { observer.OnSkillAdded(newSkill, oldSkill); });
  if (IsWeaponSlot(type))
    GetObject().Each<IAimWeapon>([&](IAimWeapon& weapon) { weapon.UpdateWeapon(type, newSkill, true); });
}

// Its slots

SkillSlot* GameInventoryController::Find(InventorySlotType slot) {
  return slot != InventorySlotType::None && Index(slot) <= _slots.size() ? &_slots[Index(slot) - 1] : nullptr;
}
const SkillSlot* GameInventoryController::Find(InventorySlotType slot) const {
  return const_cast<GameInventoryController*>(this)->Find(slot);
}

SkillProfile* GameInventoryController::GetSkillInSlot(InventorySlotType slot) {
  SkillSlot* found = Find(slot);
  return found && found->Skill ? &*found->Skill : nullptr;
}
const SkillProfile* GameInventoryController::GetSkillInSlot(InventorySlotType slot) const {
  return const_cast<GameInventoryController*>(this)->GetSkillInSlot(slot);
}

std::vector<InventorySlotType> GameInventoryController::GetSlotsWithCategory(SkillCategory category) const {
  std::vector<InventorySlotType> slots;
  if (category == SkillCategory::None) return slots;
  for (InventorySlotType slot : AllSlots)
    if (Find(slot)->Category == category) slots.push_back(slot);
  return slots;
}

std::vector<InventorySlotType> GameInventoryController::GetFreeSlots(
    const std::vector<InventorySlotType>& slots) const {
  std::vector<InventorySlotType> free;
  for (InventorySlotType slot : slots)
    if (CanAddInSlot(slot)) free.push_back(slot);
  return free;
}

SkillCategory GameInventoryController::GetSupportedCategory(InventorySlotType slot) const {
  const SkillSlot* found = Find(slot);
  return found ? found->Category : SkillCategory::None;
}

InventorySlotType GameInventoryController::GetAnySkillSlot(SkillCategory category) const {
  for (InventorySlotType slot : GetSlotsWithCategory(category))
    if (HasSkillInSlot(slot)) return slot;
  return InventorySlotType::None;
}

int GameInventoryController::GetWeaponsCount() const {
  return static_cast<int>(
      std::ranges::count_if(WeaponsSlots, [&](InventorySlotType slot) { return HasSkillInSlot(slot); }));
}

const BaseSkillBehaviour* GameInventoryController::GetWeaponBehaviour(SkillCategory category) const {
  for (InventorySlotType slot : WeaponsSlots) {
    const auto& behaviour = Find(slot)->Behaviour;
    if (behaviour && behaviour->Category() == category) return behaviour.get();
  }
  return nullptr;
}

SkillCategory GameInventoryController::GetWeaponStyle(SkillCategory category) const {
  const BaseSkillBehaviour* behaviour = GetWeaponBehaviour(category);
  return behaviour ? behaviour->Style() : category;
}

SkillCategory GameInventoryController::GetWeaponStyle(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill ? GetWeaponStyle(skill->Category()) : SkillCategory::None;
}

bool GameInventoryController::IsWeaponUnique(SkillCategory category) const {
  return std::ranges::any_of(WeaponsSlots, [&](InventorySlotType slot) {
    const SkillProfile* skill = GetSkillInSlot(slot);
    return skill && skill->Category() == category && skill->Rarity() == SkillRarity::Unique;
  });
}

std::vector<SkillCategory> GameInventoryController::GetAvailableWeaponList() const {
  std::vector<SkillCategory> categories;
  for (InventorySlotType slot : WeaponsSlots) categories.push_back(GetSupportedCategory(slot));
  return categories;
}

// Adding and taking away

bool GameInventoryController::AddSkill(SkillProfile skill, std::optional<SkillProfile>* replaced) {
  const BaseSkillBehaviour* behaviour = GetWeaponBehaviour(skill.Category());
  if (behaviour) behaviour->AddInfoNetworkData(skill.Rarity(), skill.SkillData);
  GetObject().Each<ISkillAdded>([&](ISkillAdded& observer) { observer.OnSkillAdded(behaviour, skill); });

  std::vector<InventorySlotType> slots = GetSlotsWithCategory(skill.Category());
  std::vector<InventorySlotType> free = GetFreeSlots(slots);
  if (free.empty() && (slots.empty() || skill.Category() == SkillCategory::Consumable)) return false;
  InventorySlotType slot = free.empty() ? slots[0] : free[0];
  if (replaced) *replaced = std::exchange(Find(slot)->Skill, std::nullopt);
  AddSkillInSlot(slot, std::move(skill));
  return true;
}

void GameInventoryController::AddSkillInSlot(InventorySlotType type, std::optional<SkillProfile> skill) {
  SkillSlot* slot = Find(type);
  if (!slot) return;
  if (skill) skill->ResetUse();
  ProfileDataStruct data = skill ? skill->GetProfileData(Tick()) : ProfileDataStruct();
  slot->Skill = std::move(skill);
  slot->Data = std::move(data);
}

// Using

Skelder::Tick GameInventoryController::AvailableAt(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill ? skill->RemainingTimeFromLastUse() : Skelder::Tick();
}

bool GameInventoryController::CanUseSkill(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill && !IsLocked() && !IsInventoryInBufferMode() && !IsDynamicSkillInUse(skill->SubCategory()) &&
         AvailableAt(slot) + BufferedTicks(slot) < Tick();
}

bool GameInventoryController::CanAimSkill(InventorySlotType slot, Ticks useAsBuffer,
                                          bool ignoreLocked) const {
  if (!HasSkillInSlot(slot) || (IsLocked() && !ignoreLocked)) return false;
  Skelder::Tick readyAt = AvailableAt(slot) + (useAsBuffer >= Ticks(1) ? useAsBuffer : BufferedTicks(slot));
  return (IsInventoryInBufferMode() ? readyAt : readyAt - AimsBeforeReady) < Tick();
}

bool GameInventoryController::CanCancelSkill(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill && skill->IsCancellable();
}

bool GameInventoryController::CanCancelSkillInSlotByStartMoving(InventorySlotType slot) const {
  return CanCancelSkill(slot) && GetSkillInSlot(slot)->SubCategory() != SkillSubCategory::Invisibility &&
         GetSkillInSlot(slot)->SubCategory() != SkillSubCategory::SlideSpecial;
}

bool GameInventoryController::IsJoystickEnabledSkill(InventorySlotType slot) const {
  if (IsWeaponSlot(slot)) return true;
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill && skill->Category() != SkillCategory::Potion && skill->IsJoystickEnabled();
}

void GameInventoryController::UseSkillInSlot(InventorySlotType slot, Skelder::Tick usedAt,
                                             bool removeAfterUse) {
  SkillProfile* skill = GetSkillInSlot(slot);
  if (!skill) return;
  _usedSkillId[Index(slot)]++;
  uint8_t reduction = GetCooldownReductionPercent(slot);
  if (IsServer()) {
    Skelder::Tick used = std::clamp(usedAt, Tick() - UseSkillTickTolerance, Tick());
    skill->Use(used, reduction);
    TargetRpcSyncUseSkill(ConnectionToClient(), slot, used, reduction);
    if (removeAfterUse) RemoveSkillInSlot(slot);
  } else {
    skill->Use(Tick(), reduction);
  }
}

void GameInventoryController::OnSyncUseSkill(InventorySlotType slot, Skelder::Tick usedAt,
                                             uint8_t reduction) {
  if (SkillProfile* skill = GetSkillInSlot(slot)) skill->Use(usedAt, reduction);
}

bool GameInventoryController::IsDynamicSkillInUse(SkillSubCategory special) const {
  bool isInUse = false;
  if (HasDynamicCooldown(special))
    GetObject().Each<IDynamicSpecial>([&](IDynamicSpecial& running) { isInUse |= running.IsInUse(special); });
  return isInUse;
}

// Cooldowns

Ticks GameInventoryController::RemainingTimeToUseSkillWithoutBufferMode(InventorySlotType slot) const {
  if (!HasSkillInSlot(slot)) return {};
  return AvailableAt(slot) + BufferedTicks(slot) - Tick();
}

Ticks GameInventoryController::RemainingTimeToUseSkill(InventorySlotType slot) const {
  Ticks remaining = RemainingTimeToUseSkillWithoutBufferMode(slot);
  if (remaining > Ticks() || !IsInventoryInBufferMode() || !HasSkillInSlot(slot)) return remaining;
  return std::max(Ticks(), _inventoryInBufferModeTime - Tick());
}

bool GameInventoryController::HasCooldown(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  return skill && skill->Has<Cooldown>();
}

Ticks GameInventoryController::GetCooldownTicks(InventorySlotType slot) const {
  const SkillProfile* skill = GetSkillInSlot(slot);
  if (!skill) return {};
  auto cooldown = static_cast<float>(Ticks::TruncatedFromMilliseconds(skill->Get<Cooldown>()).Count);
  GetObject().Each<ICooldownModifier>([&](ICooldownModifier& modifier) {
    cooldown = modifier.ApplyCooldownReduction(slot, GetSkillUsedId(slot), cooldown);
  });
  return Ticks(Truncate(cooldown));
}

float GameInventoryController::GetCooldownTimePercentLeft(InventorySlotType slot) const {
  if (IsLocked()) return 1;
  if (!HasCooldown(slot)) return 0;
  if (IsDynamicSkillInUse(GetSkillInSlot(slot)->SubCategory())) return 1;
  Ticks whole = GetCooldownTicks(slot), left = AvailableAt(slot) - Tick();
  if (whole <= Ticks() || left <= Ticks()) return 0;
  return static_cast<float>(left.Count) / static_cast<float>(whole.Count);
}

uint8_t GameInventoryController::GetCooldownReductionPercent(InventorySlotType slot) const {
  float fraction = 0;
  GetObject().Each<ICooldownModifier>([&](ICooldownModifier& modifier) {
    fraction += modifier.GetCooldownReduction(slot, GetSkillUsedId(slot));
  });
  return Truncate<uint8_t>(fraction * 255);
}

void GameInventoryController::SetTick(InventorySlotType slot, Skelder::Tick tick) {
  if (!OnServer()) return;
  SetTickHere(slot, tick);
  if (!IsClient()) TargetRpcSetTick(ConnectionToClient(), slot, tick);
}

void GameInventoryController::SetTickHere(InventorySlotType slot, Skelder::Tick tick) {
  SkillProfile* skill = GetSkillInSlot(slot);
  if (!skill) return;
  if (!HasDynamicCooldown(skill->SubCategory())) return skill->SetTick(tick);
  auto* shorter = Get<IReduceCooldownDynamicSpecial>();
  float reduction = shorter ? shorter->ReduceCooldownDynamicSpecialPercent() : 0;
  Ticks left = tick - Tick();
  skill->SetTick(tick - Ticks(Truncate(reduction * static_cast<float>(left.Count))));
  skill->SetCooldownBasedOnNextAvailableTick(Tick());
}

void GameInventoryController::ApplyCooldownReduction(uint8_t reduction,
                                                     const std::vector<InventorySlotType>& slots) {
  for (InventorySlotType slot : slots)
    if (SkillProfile* skill = GetSkillInSlot(slot)) skill->ApplyCooldownReduction(reduction);
}

void GameInventoryController::ReduceSpecialCooldown(uint8_t reduction) {
  if (!OnServer()) return;
  ReduceSpecialCooldownHere(reduction);
  if (!IsClient()) TargetRpcReduceSpecialCooldown(ConnectionToClient(), reduction);
}

void GameInventoryController::ReduceSpecialCooldownHere(uint8_t reduction) {
  ApplyCooldownReduction(reduction, {InventorySlotType::Special});
}

// Holding it back

bool GameInventoryController::IsLocked() const {
  return _inventoryLocked >= 1 || (_unlockInventoryTime && Tick() < *_unlockInventoryTime);
}

void GameInventoryController::LockInventory(Ticks ticks) {
  _unlockInventoryTime = std::max(_unlockInventoryTime.value_or(Tick()), Tick() + ticks);
}

void GameInventoryController::SetInventoryToBufferMode(Ticks ticks) {
  Skelder::Tick end = Tick() + ticks;
  auto* latency = Get<PlayerLatencyController>();
  if (!IsClient() && latency) end = end - Ticks(latency->LatencyTicks());
  _inventoryInBufferModeTime = _inventoryInBufferMode ? std::max(_inventoryInBufferModeTime, end) : end;
  _inventoryInBufferMode = true;
}

void GameInventoryController::ForceUnlockBufferMode() {
  _inventoryInBufferMode = false;
  OnBufferModeForcedUnlocked();
}

void GameInventoryController::AddBufferedTimeToSlot(InventorySlotType slot, Ticks ticks) {
  if (IsWeaponSlot(slot)) _bufferedTicks[Index(slot)] = ticks;
}

void GameInventoryController::FixedUpdateLoop() {
  if (_inventoryInBufferMode && Tick() >= _inventoryInBufferModeTime) _inventoryInBufferMode = false;
  if (_unlockInventoryTime && Tick() >= *_unlockInventoryTime) _unlockInventoryTime.reset();
}

void GameInventoryController::SetRangeWeaponModifier(int16_t value) {
  if (OnServer()) _rangeWeaponModifier = value;
}

}  // namespace Skelder
