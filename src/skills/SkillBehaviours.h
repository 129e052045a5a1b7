#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/SoundTypes.h"
#include "net/NetworkData.h"
#include "skills/SkillTypes.h"

// Each character uses weapons in its own way. It has a behaviour for each of its three weapon categories, and
// the inventory writes the behaviour's numbers into the weapon's profile.
namespace Skelder {

// How a value changes with the weapon's rarity: factors for Uncommon, Rare, Epic and Legendary. Common and
// Unique weapons have the plain value.
class SkillRarityMultiplierBehaviour {
public:
  SkillRarityMultiplierBehaviour() = default;
  explicit SkillRarityMultiplierBehaviour(std::vector<float> multiplier)
      : _multiplier(std::move(multiplier)) {}

  float GetMultiplier(SkillRarity rarity) const;
  int16_t ApplyModifier(int16_t value, SkillRarity rarity) const;
  float ApplyModifier(float value, SkillRarity rarity) const;

  void ReadFrom(const JsonValue& json);

private:
  std::vector<float> _multiplier;  // if empty, the value is the same for every rarity
};

class BaseSkillBehaviour {
public:
  virtual ~BaseSkillBehaviour() = default;

  // The category whose way of shooting this behaviour uses.
  virtual SkillCategory Style() const = 0;
  // Writes its numbers into `data` and replaces those that are there.
  virtual void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const;

  SkillCategory Category() const { return _category; }
  int16_t GetDamageFromRarity(SkillRarity rarity) const {
    return _damageMultiplier.ApplyModifier(_damage, rarity);
  }
  float GetCooldownInSecondsFromRarity(SkillRarity rarity) const {
    return _cooldownMultiplier.ApplyModifier(_cooldownInSeconds, rarity);
  }
  float GetRangeFromRarity(SkillRarity rarity) const {
    return _rangeMultiplier.ApplyModifier(_range, rarity);
  }
  SoundEvent GetSoundEvent(SoundType type) const { return _weaponSoundBehaviour.GetSoundEvent(type); }

  // Content uses these names without the underscore.
  SkillCategory _category = SkillCategory::Bow;
  SkillRarityMultiplierBehaviour _rangeMultiplier, _cooldownMultiplier, _damageMultiplier,
      _knockBackMultiplier;
  float _range = 10;
  float _cooldownInSeconds = 3;
  int16_t _damage = 400;
  uint8_t _knockBack = 10;
  SoundEventDictionary _weaponSoundBehaviour;

  static constexpr auto Fields = FieldList(
      Field("Category", &BaseSkillBehaviour::_category),
      Field("RangeMultiplier", &BaseSkillBehaviour::_rangeMultiplier),
      Field("CooldownMultiplier", &BaseSkillBehaviour::_cooldownMultiplier),
      Field("DamageMultiplier", &BaseSkillBehaviour::_damageMultiplier),
      Field("KnockBackMultiplier", &BaseSkillBehaviour::_knockBackMultiplier),
      Field("Range", &BaseSkillBehaviour::_range),
      Field("CooldownInSeconds", &BaseSkillBehaviour::_cooldownInSeconds),
      Field("Damage", &BaseSkillBehaviour::_damage), Field("KnockBack", &BaseSkillBehaviour::_knockBack),
      Field("Sounds", &BaseSkillBehaviour::_weaponSoundBehaviour));
};

// The player lunges at the enemy.
class MeleeSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::Melee; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;

  SkillRarityMultiplierBehaviour _speedMultiplier;
  float _speed = 0.4f;  // units per tick, like all speeds here
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("SpeedMultiplier", &MeleeSkillBehaviour::_speedMultiplier),
      Field("Speed", &MeleeSkillBehaviour::_speed));
};

// One shot that flies straight.
class ThrowSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::Bow; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;

  SkillRarityMultiplierBehaviour _speedMultiplier;
  float _speed = 0.7f;
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("SpeedMultiplier", &ThrowSkillBehaviour::_speedMultiplier),
      Field("Speed", &ThrowSkillBehaviour::_speed));
};

// A bomb that is thrown to a place and explodes after a while.
class BombSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::Bomb; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;
  float GetRadiusFromRarity(SkillRarity rarity) const {
    return _radiusMultiplier.ApplyModifier(_radius, rarity);
  }

  SkillRarityMultiplierBehaviour _radiusMultiplier, _durationMultiplier;
  float _radius = 7;
  float _durationInSeconds = 1.4f;
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("RadiusMultiplier", &BombSkillBehaviour::_radiusMultiplier),
      Field("DurationMultiplier", &BombSkillBehaviour::_durationMultiplier),
      Field("Radius", &BombSkillBehaviour::_radius),
      Field("DurationInSeconds", &BombSkillBehaviour::_durationInSeconds));
};

// A bomb that rolls along the ground and explodes when it meets something.
class BombRollSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::BombRoll; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;
  float GetRadiusFromRarity(SkillRarity) const { return _radius; }

  float _radius = 7;
  float _speed = 0.4f;
  float _angle = 0.4f;  // the radius of the bomb itself
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("Radius", &BombRollSkillBehaviour::_radius),
      Field("Speed", &BombRollSkillBehaviour::_speed), Field("Angle", &BombRollSkillBehaviour::_angle));
};

// Several pellets side by side. Each enemy is hit by only one of them.
class ShotgunSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::Gun; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;
  int16_t GetAngleFromRarity(SkillRarity rarity) const {
    return _angleMultiplier.ApplyModifier(_angle, rarity);
  }

  SkillRarityMultiplierBehaviour _angleMultiplier;
  int16_t _angle = 60;
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("AngleMultiplier", &ShotgunSkillBehaviour::_angleMultiplier),
      Field("Angle", &ShotgunSkillBehaviour::_angle));
};

// The longer the player aims, standing still, the straighter it shoots.
class SniperSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::Spear; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;
  float AimDurationInSeconds() const { return _aimDurationInSeconds; }

  SkillRarityMultiplierBehaviour _angleMultiplier, _durationMultiplier;
  int16_t _angle = 60;
  float _durationInSeconds = 1.4f;   // until it shoots straight
  float _aimDurationInSeconds = 16;  // until the aim is lost
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("AngleMultiplier", &SniperSkillBehaviour::_angleMultiplier),
      Field("DurationMultiplier", &SniperSkillBehaviour::_durationMultiplier),
      Field("Angle", &SniperSkillBehaviour::_angle),
      Field("DurationInSeconds", &SniperSkillBehaviour::_durationInSeconds),
      Field("AimDurationInSeconds", &SniperSkillBehaviour::_aimDurationInSeconds));
};

// Several shots, one after another.
class MachineGunSkillBehaviour final : public BaseSkillBehaviour {
public:
  SkillCategory Style() const override { return SkillCategory::MachineGun; }
  void AddInfoNetworkData(SkillRarity rarity, NetworkData& data) const override;
  int16_t GetBulletsPerMsFromRarity(SkillRarity rarity) const {
    return _bulletsPerMillisecondMultiplier.ApplyModifier(_bulletsPerMillisecond, rarity);
  }
  float GetDurationInSecondsFromRarity(SkillRarity rarity) const {
    return _durationMultiplier.ApplyModifier(_durationInSeconds, rarity);
  }

  SkillRarityMultiplierBehaviour _angleMultiplier, _durationMultiplier, _bulletsPerMillisecondMultiplier,
      _speedMultiplier;
  int16_t _angle = 60;
  float _durationInSeconds = 1.4f;
  int16_t _bulletsPerMillisecond = 140;  // milliseconds between two shots
  float _speed = 0.7f;
  static constexpr auto Fields = FieldListWith(
      BaseSkillBehaviour::Fields, Field("AngleMultiplier", &MachineGunSkillBehaviour::_angleMultiplier),
      Field("DurationMultiplier", &MachineGunSkillBehaviour::_durationMultiplier),
      Field("BulletsPerMillisecondMultiplier", &MachineGunSkillBehaviour::_bulletsPerMillisecondMultiplier),
      Field("SpeedMultiplier", &MachineGunSkillBehaviour::_speedMultiplier),
      Field("Angle", &MachineGunSkillBehaviour::_angle),
      Field("DurationInSeconds", &MachineGunSkillBehaviour::_durationInSeconds),
      Field("BulletsPerMillisecond", &MachineGunSkillBehaviour::_bulletsPerMillisecond),
      Field("Speed", &MachineGunSkillBehaviour::_speed));
};

// Reads one of the behaviours. "Kind" is the name of its class without "SkillBehaviour", such as "Throw". The
// other keys are its fields.
std::shared_ptr<const BaseSkillBehaviour> ReadSkillBehaviour(const JsonValue& json);

}  // namespace Skelder
