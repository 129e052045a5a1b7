/*
 * Turns a character's weapon behaviour from JSON into the numbers of a weapon's profile.
 * ReadSkillBehaviour picks a reader by "Kind", and the reader fills a new object in layers and
 * hands it out as const. AddInfoNetworkData then scales the fields for one rarity and writes them
 * under network keys. Each override calls the base version first and adds the keys of its own
 * kind.
 */
#include "skills/SkillBehaviours.h"

#include <algorithm>

#include "engine/Asset.h"
#include "engine/Numbers.h"

namespace Skelder {

using enum NetworkDataType;

float SkillRarityMultiplierBehaviour::GetMultiplier(SkillRarity rarity) const {
  // Returning early for Common also keeps the subtraction below from going under zero, and the
  // check for an empty list keeps size() - 1 from wrapping around.
  if (rarity <= SkillRarity::Common || _multiplier.empty()) return 1;
  auto position = static_cast<size_t>(rarity) - static_cast<size_t>(SkillRarity::Uncommon);
  // Position 0 is Uncommon. With the factors {1.1, 1.2}, Uncommon gets 1.1, and Rare, Epic and
  // Legendary all get 1.2, because the index stops at the last entry.
  return _multiplier[std::min(position, _multiplier.size() - 1)];
}

int16_t SkillRarityMultiplierBehaviour::ApplyModifier(int16_t value, SkillRarity rarity) const {
  // GetMultiplier has no special case for Unique, so both overloads must return the plain value
  // before they call it.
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
  // An int16_t ends at 32767, so a time must stay below about 32.7 seconds. 1.4 seconds become
  // 1400.
  return RoundHalfEven<int16_t>(seconds * 1000);
}
}  // namespace

void BaseSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  data.Set<Range, float>(GetRangeFromRarity(rarity));
  data.Set<Cooldown>(Milliseconds(GetCooldownInSecondsFromRarity(rarity)));
  data.Set<Damage>(GetDamageFromRarity(rarity));
  // The uint8_t is widened first, because it would fit both overloads of ApplyModifier equally
  // well. The result may exceed a byte and is clamped: 200 * 1.5 = 300 is stored as 255.
  data.Set<Knockback>(ClampTo<uint8_t>(_knockBackMultiplier.ApplyModifier(int16_t{_knockBack}, rarity)));
}

void MeleeSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Speed, float>(_speedMultiplier.ApplyModifier(_speed, rarity));
}

void ThrowSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Radius, float>(0.5f);
  data.Set<Speed, float>(_speedMultiplier.ApplyModifier(_speed, rarity));
}

void BombSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Radius, float>(GetRadiusFromRarity(rarity));
  data.Set<Duration>(Milliseconds(_durationMultiplier.ApplyModifier(_durationInSeconds, rarity)));
}

void BombRollSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  // The rolling bomb's own numbers are the same for every rarity. Only the base values scale.
  data.Set<Radius, float>(_radius);
  data.Set<Speed, float>(_speed);
  data.Set<Angle, float>(_angle);
}

void ShotgunSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Radius, float>(0.7f);
  data.Set<Speed, float>(0.25f);
  // Angle is an int16_t here but a float for the rolling bomb. TypeFor in SkillObject.cpp makes
  // the same distinction, so the two must change together.
  data.Set<Angle, int16_t>(GetAngleFromRarity(rarity));
}

void SniperSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Radius, float>(0.8f);
  data.Set<MoveSpeed>(0.f);
  data.Set<Speed, float>(0.65f);
  data.Set<Angle, int16_t>(_angleMultiplier.ApplyModifier(_angle, rarity));
  data.Set<Duration>(Milliseconds(_durationMultiplier.ApplyModifier(_durationInSeconds, rarity)));
  // Unlike Duration above, this time doesn't depend on the rarity.
  data.Set<AimDuration>(Milliseconds(_aimDurationInSeconds));
}

void MachineGunSkillBehaviour::AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const {
  BaseSkillBehaviour::AddInfoNetworkData(rarity, data);
  data.Set<Radius, float>(0.5f);
  data.Set<StartDelay>(0);
  data.Set<Speed, float>(_speedMultiplier.ApplyModifier(_speed, rarity));
  data.Set<Angle, int16_t>(_angleMultiplier.ApplyModifier(_angle, rarity));
  data.Set<Duration>(Milliseconds(GetDurationInSecondsFromRarity(rarity)));
  // This is a gap and not a rate, so a factor below 1 shoots faster: 140 * 0.5 leaves 70
  // milliseconds between shots.
  data.Set<BulletPerMilli>(GetBulletsPerMsFromRarity(rarity));
}

namespace {

// Rarer weapons are better by these factors, unless the character's own behaviour has others.
struct WeaponRarities {
  static constexpr std::string_view Folder = "config";
  SkillRarityMultiplierBehaviour Range, Cooldown, Damage, KnockBack, Speed, Radius, Duration, Angle;
  // ReadKind compares these names with the behaviours' field names, so they must be spelled alike.
  // BulletsPerMillisecondMultiplier has no entry here and stays empty unless the behaviour's JSON
  // sets it.
  static constexpr auto Fields = FieldList(Field("RangeMultiplier", &WeaponRarities::Range),
                                           Field("CooldownMultiplier", &WeaponRarities::Cooldown),
                                           Field("DamageMultiplier", &WeaponRarities::Damage),
                                           Field("KnockBackMultiplier", &WeaponRarities::KnockBack),
                                           Field("SpeedMultiplier", &WeaponRarities::Speed),
                                           Field("RadiusMultiplier", &WeaponRarities::Radius),
                                           Field("DurationMultiplier", &WeaponRarities::Duration),
                                           Field("AngleMultiplier", &WeaponRarities::Angle));
};

// The shared factors go in first and the JSON's own keys second, so that a character can replace a
// factor.
template <class T>
std::shared_ptr<const BaseSkillBehaviour> ReadKind(const JsonValue& json) {
  auto behaviour = std::make_shared<T>();
  if (json.Content()) {
    auto rarities = Asset<WeaponRarities>::Of(*json.Content(), "WeaponRarities");
    ForEachField(*rarities, [&](std::string_view name, const SkillRarityMultiplierBehaviour& multiplier) {
      ForEachField(*behaviour, [&]<class V>(std::string_view field, V& value) {
        // Fields of other types are left out at compile time, since the assignment wouldn't
        // compile for them. A factor for which the kind has no field is ignored.
        if constexpr (std::is_same_v<V, SkillRarityMultiplierBehaviour>)
          if (field == name) value = multiplier;
      });
    });
  }
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key != "Kind" && !JsonDetail::ReadField(*behaviour, key, value))
      JsonDetail::FailUnknownKey(json, key, "Kind, " + JsonDetail::KnownKeys<T>());
  });
  // Comes after the keys, so that sounds named in the JSON are already in place.
  behaviour->_weaponSoundBehaviour.NameMissing(SoundType::SkillPickup, SoundType::SkillActivateWaterUnique,
                                               json.Need("Kind").AsString());
  return behaviour;
}

using Reader = std::shared_ptr<const BaseSkillBehaviour> (*)(const JsonValue&);
// A new kind needs a row here and its name in the message at the end of ReadSkillBehaviour.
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
