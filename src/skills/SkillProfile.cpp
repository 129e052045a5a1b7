#include "skills/SkillProfile.h"

#include <algorithm>
#include <string>

#include "engine/Log.h"
#include "engine/Numbers.h"

namespace Skelder {

namespace {
using NetworkDataType::Cooldown;
using NetworkDataType::NextAvailableTick;
constexpr float TicksPerMillisecond = 0.06f;
}  // namespace

std::string_view LocalizationKeyForWeapon(SkillRarity rarity) {
  switch (rarity) {
    case SkillRarity::Rare:
      return "rarity_weapon_bronze";
    case SkillRarity::Epic:
      return "rarity_weapon_silver";
    case SkillRarity::Legendary:
      return "rarity_weapon_gold";
    case SkillRarity::Unique:
      return "rarity_weapon_unique";
    default:
      return "rarity_weapon_common";
  }
}

SkillProfile::SkillProfile(NetworkData skillData, Tick now) : SkillData(std::move(skillData)) {
  Init(now);
}

SkillProfile::SkillProfile(const ProfileDataStruct& data, Tick now) {
  SetProfileData(data, now);
}

void SkillProfile::Init(Tick now) {
  _category = static_cast<SkillCategory>(Get<NetworkDataType::Category>());
  _subCategory = static_cast<SkillSubCategory>(Get<NetworkDataType::SubCategory>());
  _rarity = static_cast<SkillRarity>(Get<NetworkDataType::Rarity>());
  if (!IsKnown(_rarity)) {
    LogWarning("a skill of unknown rarity " + std::to_string(static_cast<int>(_rarity)) +
               " is taken for one without");
    _rarity = SkillRarity::None;
  }
  _isCancellable = Get<NetworkDataType::IsCancellable>();
  _isJoystickEnabled = Get<NetworkDataType::IsJoystickEnabled>();
  if (Has<NextAvailableTick>()) _nextAvailable = Deadline::FromWire(Get<NextAvailableTick>(), now);
}

void SkillProfile::Serialize(ByteWriter& writer) const {
  if (!_nextAvailable) return SkillData.Serialize(writer);
  NetworkData data = SkillData;
  data.Set<NextAvailableTick>(_nextAvailable->ToWire(writer.Now));
  data.Serialize(writer);
}

void SkillProfile::Deserialize(ByteReader& reader) {
  SkillData.Deserialize(reader);
  Init(reader.Now);
}

int SkillProfile::CompareRarity(const SkillProfile& other) const {
  return static_cast<int>(_rarity) - static_cast<int>(other._rarity);
}

float SkillProfile::CooldownTicks() const {
  return Get<Cooldown>() * TicksPerMillisecond;
}

bool SkillProfile::CanUse(Tick now) const {
  return !HasCooldown() || _nextAvailable->At < now;
}

Tick SkillProfile::RemainingTimeFromLastUse() const {
  return HasCooldown() ? _nextAvailable->At : Tick();
}

void SkillProfile::Use(Tick now, uint8_t reduction) {
  SetTick(Tick(RoundHalfEven(CooldownTicks() + static_cast<float>(now.Value))));
  ApplyCooldownReduction(reduction);
}

void SkillProfile::ApplyCooldownReduction(uint8_t reduction) {
  if (!HasCooldown()) return;
  SetTick(_nextAvailable->At - Ticks(Truncate(reduction / 255.f * CooldownTicks())));
}

void SkillProfile::SetTick(Tick tick) {
  _nextAvailable = tick;
  // Reserves the attribute's place among the others. Serialize fills in the value.
  if (!Has<NextAvailableTick>()) SkillData.Set<NextAvailableTick>(0);
}

void SkillProfile::SetCooldownBasedOnNextAvailableTick(Tick now) {
  if (!_nextAvailable) return;
  int32_t remaining = std::max(_nextAvailable->At.Value - now.Value, 0);
  SkillData.Set<Cooldown>(Truncate<int16_t>(static_cast<float>(remaining) / TicksPerMillisecond));
}

}  // namespace Skelder
