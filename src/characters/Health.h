#pragma once

#include <cstdint>

#include "engine/Fields.h"

// An object's health tells and asks its other components through these.
namespace Skelder {

class SceneObject;
struct HitData;

// Why health last changed. Heals lie below 100, damage from 100, shields at 200.
enum class ChangeHealthOrigin : uint8_t {
  Unknown = 0,
  HealConsumable = 1,
  HealGrassRecovery = 2,
  HealEggLandmine = 3,
  HealAutoPassive = 4,
  HealRevive = 5,
  HealStartOfGame = 6,
  HealDashLifeSteal = 7,
  HealStandStillItem = 8,
  DamageProjectile = 100,
  DamageRedZone = 101,
  DamageRoarGun = 102,
  DamageEggLandmine = 103,
  DamageTrap = 104,
  DamageOnboarding = 105,
  ShieldConsumable = 200,
};
constexpr auto EnumTable(ChangeHealthOrigin) {
  using enum ChangeHealthOrigin;
  return EnumNames<ChangeHealthOrigin>({{"Unknown", Unknown},
                                        {"HealConsumable", HealConsumable},
                                        {"HealGrassRecovery", HealGrassRecovery},
                                        {"HealEggLandmine", HealEggLandmine},
                                        {"HealAutoPassive", HealAutoPassive},
                                        {"HealRevive", HealRevive},
                                        {"HealStartOfGame", HealStartOfGame},
                                        {"HealDashLifeSteal", HealDashLifeSteal},
                                        {"HealStandStillItem", HealStandStillItem},
                                        {"DamageProjectile", DamageProjectile},
                                        {"DamageRedZone", DamageRedZone},
                                        {"DamageRoarGun", DamageRoarGun},
                                        {"DamageEggLandmine", DamageEggLandmine},
                                        {"DamageTrap", DamageTrap},
                                        {"DamageOnboarding", DamageOnboarding},
                                        {"ShieldConsumable", ShieldConsumable}});
}

struct HealthData {
  int16_t Health = 0;  // 0 is knocked down or dead
  int16_t Shield = 0;  // the consumable shield's points
  ChangeHealthOrigin Origin = ChangeHealthOrigin::Unknown;
  static constexpr auto Fields =
      FieldList(Field("Health", &HealthData::Health), Field("Shield", &HealthData::Shield),
                Field("Origin", &HealthData::Origin));

  // Another origin alone is no change: nobody is told.
  bool operator==(const HealthData& other) const { return Health == other.Health && Shield == other.Shield; }
};

// Follows the health of its own object, on the server and on every client.
class IHealth {
public:
  virtual ~IHealth() = default;
  // `damage` and `shield` are the points lost.
  virtual void OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) = 0;
  virtual void OnAddedShield() = 0;
  virtual void OnHealed(ChangeHealthOrigin origin) = 0;
  virtual void OnRevive() = 0;
  // Knocked down; the attacker may be none.
  virtual void OnGround(SceneObject* attacker) = 0;
  virtual void OnDied(SceneObject* attacker) = 0;
};

// For those who follow only some of it.
class HealthObserver : public IHealth {
public:
  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override {}
  void OnAddedShield() override {}
  void OnHealed(ChangeHealthOrigin) override {}
  void OnRevive() override {}
  void OnGround(SceneObject*) override {}
  void OnDied(SceneObject*) override {}
};

// On the damaged object: the damage that is left. Asked even when the object then can't be hurt.
class IDamageReducer {
public:
  virtual ~IDamageReducer() = default;
  virtual int32_t ReduceDamage(int32_t damage, ChangeHealthOrigin origin) = 0;
};

// On the healed object.
class IHealAmplifier {
public:
  virtual ~IHealAmplifier() = default;
  virtual int32_t Amplify(int32_t amount, ChangeHealthOrigin origin) = 0;
};

// On the attacker.
class IProjectileDamageAmplifier {
public:
  virtual ~IProjectileDamageAmplifier() = default;
  virtual int32_t AmplifyDamage(int32_t damage, SceneObject& target, const HitData& hit) = 0;
};

// On the killer, when it knocks a player down or kills it at once.
class IGround {
public:
  virtual ~IGround() = default;
  virtual void GroundPlayer(SceneObject& player) = 0;
};

}  // namespace Skelder
