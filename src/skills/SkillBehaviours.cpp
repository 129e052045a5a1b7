#include "skills/SkillBehaviours.h"

#include <algorithm>

#include "engine/Asset.h"
#include "engine/Numbers.h"

namespace Skelder {

using enum NetworkDataType;

float SkillRarityMultiplierBehaviour::GetMultiplier(SkillRarity rarity) const {
  if (rarity <= SkillRarity::Common || _multiplier.empty()) return 1;
  auto position = static_cast<size_t>(rarity) - static_cast<size_t>(SkillRarity::Uncommon);
  return _multiplier[std::min(position, _multiplier.size() - 1)];
}

int16_t SkillRarityMultiplierBehaviour::ApplyModifier(int16_t value, SkillRarity rarity) const {
  if (rarity == SkillRarity::Unique) return value;
  return RoundHalfEven<int16_t>(GetMultiplier(rarity) * static_cast<float>(value));
}

float SkillRarityMultiplierBehaviour::ApplyModifier(float value, SkillRarity rarity) const {
  return rarity == SkillRarity::Unique ? value : GetMultiplier(rarity) * value;
}

void SkillRarityMultiplierBehaviour::ReadFrom(const JsonValue& json) {
  _multiplier = ReadJson<std::vector<float>>(json);
}

namespace {
int16_t Milliseconds(float seconds) {
  return RoundHalfEven<int16_t>(seconds * 1000);
}
}  // namespace

void BaseSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  data.Set<float>(GetRangeFromRarity(rarity), Range);
  data.Set<int16_t>(Milliseconds(GetCooldownInSecondsFromRarity(rarity)), Cooldown);
  data.Set<int16_t>(GetDamageFromRarity(rarity), Damage);
  data.Set<uint8_t>(ClampTo<uint8_t>(_knockBackMultiplier.ApplyModifier(int16_t{_knockBack}, rarity)),
                    Knockback);
}

void MeleeSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(_speedMultiplier.ApplyModifier(_speed, rarity), Speed);
}

void ThrowSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(0.5f, Radius);
  data.Set<float>(_speedMultiplier.ApplyModifier(_speed, rarity), Speed);
}

void BombSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(GetRadiusFromRarity(rarity), Radius);
  data.Set<int16_t>(Milliseconds(_durationMultiplier.ApplyModifier(_durationInSeconds, rarity)), Duration);
}

void BombRollSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(_radius, Radius);
  data.Set<float>(_speed, Speed);
  data.Set<float>(_angle, Angle);
}

void ShotgunSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(0.7f, Radius);
  data.Set<float>(0.25f, Speed);
  data.Set<int16_t>(GetAngleFromRarity(rarity), Angle);
}

void SniperSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(0.8f, Radius);
  data.Set<float>(0.f, MoveSpeed);
  data.Set<float>(0.65f, Speed);
  data.Set<int16_t>(_angleMultiplier.ApplyModifier(_angle, rarity), Angle);
  data.Set<int16_t>(Milliseconds(_durationMultiplier.ApplyModifier(_durationInSeconds, rarity)), Duration);
  data.Set<int16_t>(Milliseconds(_aimDurationInSeconds), AimDuration);
}

void MachineGunSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<float>(0.5f, Radius);
  data.Set<int16_t>(0, StartDelay);
  data.Set<float>(_speedMultiplier.ApplyModifier(_speed, rarity), Speed);
  data.Set<int16_t>(_angleMultiplier.ApplyModifier(_angle, rarity), Angle);
  data.Set<int16_t>(Milliseconds(GetDurationInSecondsFromRarity(rarity)), Duration);
  data.Set<int16_t>(GetBulletsPerMsFromRarity(rarity), BulletPerMilli);
}

namespace {

// What a rarer weapon of any character is better at, unless its behaviour says otherwise.
struct WeaponRarities {
  static constexpr std::string_view Folder = "config";
  SkillRarityMultiplierBehaviour Range, Cooldown, Damage, KnockBack, Speed, Radius, Duration, Angle;
  static constexpr auto Fields = FieldList(Field("RangeMultiplier", &WeaponRarities::Range),
                                           Field("CooldownMultiplier", &WeaponRarities::Cooldown),
                                           Field("DamageMultiplier", &WeaponRarities::Damage),
                                           Field("KnockBackMultiplier", &WeaponRarities::KnockBack),
                                           Field("SpeedMultiplier", &WeaponRarities::Speed),
                                           Field("RadiusMultiplier", &WeaponRarities::Radius),
                                           Field("DurationMultiplier", &WeaponRarities::Duration),
                                           Field("AngleMultiplier", &WeaponRarities::Angle));
};

template <class T>
std::shared_ptr<const BaseSkillBehaviour> ReadKind(const JsonValue& json) {
  auto behaviour = std::make_shared<T>();
  if (json.Content()) {
    auto rarities = Asset<WeaponRarities>::Of(*json.Content(), "WeaponRarities");
    ForEachField(*rarities, [&](std::string_view name, const SkillRarityMultiplierBehaviour& multiplier) {
      ForEachField(*behaviour, [&]<class V>(std::string_view field, V& value) {
        if constexpr (std::is_same_v<V, SkillRarityMultiplierBehaviour>)
          if (field == name) value = multiplier;
      });
    });
  }
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key != "Kind" && !JsonDetail::ReadField(*behaviour, key, value))
      JsonDetail::FailUnknownKey(json, key, "Kind, " + JsonDetail::KnownKeys<T>());
  });
  behaviour->_weaponSoundBehaviour.NameMissing(SoundType::SkillPickup, SoundType::SkillActivateWaterUnique,
                                               json.Need("Kind").AsString());
  return behaviour;
}

using Reader = std::shared_ptr<const BaseSkillBehaviour> (*)(const JsonValue&);
constexpr std::pair<std::string_view, Reader> Kinds[] = {
    {"Melee", ReadKind<MeleeSkillBehaviour>},
    {"Throw", ReadKind<ThrowSkillBehaviour>},
    {"Bomb", ReadKind<BombSkillBehaviour>},
    {"BombRoll", ReadKind<BombRollSkillBehaviour>},
    {"Shotgun", ReadKind<ShotgunSkillBehaviour>},
    {"Sniper", ReadKind<SniperSkillBehaviour>},
    {"MachineGun", ReadKind<MachineGunSkillBehaviour>},
};

}  // namespace

std::shared_ptr<const BaseSkillBehaviour> ReadSkillBehaviour(const JsonValue& json) {
  JsonValue kind = json.Need("Kind");
  for (const auto& [name, read] : Kinds)
    if (kind.AsString() == name) return read(json);
  kind.Fail("one of Melee, Throw, Bomb, BombRoll, Shotgun, Sniper, MachineGun");
}

}  // namespace Skelder
