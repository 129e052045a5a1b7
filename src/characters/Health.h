#pragma once

#include <cstdint>

#include "engine/Fields.h"

// The interfaces between an object's health and its other components.
namespace Skelder {

class SceneObject;
struct HitData;

// What changed the health. Heals have numbers below 100, damage from 100 on, shields from 200 on.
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
  int16_t Health = 0;  // 0 if the player is knocked down or dead
  int16_t Shield = 0;  // the points of the shield from a consumable
  ChangeHealthOrigin Origin = ChangeHealthOrigin::Unknown;
  static constexpr auto Fields =
      FieldList(Field("Health", &HealthData::Health), Field("Shield", &HealthData::Shield),
                Field("Origin", &HealthData::Origin));

  // `Origin` doesn't count: if nothing else differs, nothing has changed.
  bool operator==(const HealthData& other) const { return Health == other.Health && Shield == other.Shield; }
};

// Informed about the health of its own object, on the server and on all clients.
class IHealth {
public:
  virtual ~IHealth() = default;
  // `damage` and `shield` are the points that were lost.
  virtual void OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) = 0;
  virtual void OnAddedShield() = 0;
  virtual void OnHealed(ChangeHealthOrigin origin) = 0;
  virtual void OnRevive() = 0;
  // The player was knocked down. `attacker` can be null.
  virtual void OnGround(SceneObject* attacker) = 0;
  virtual void OnDied(SceneObject* attacker) = 0;
};

// For components that only need some of the functions.
class HealthObserver : public IHealth {
public:
  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override {}
  void OnAddedShield() override {}
  void OnHealed(ChangeHealthOrigin) override {}
  void OnRevive() override {}
  void OnGround(SceneObject*) override {}
  void OnDied(SceneObject*) override {}
};

// A component of the damaged object: returns how much damage is left. Also called if the object then turns
// out to be invulnerable.
class IDamageReducer {
public:
  virtual ~IDamageReducer() = default;
  virtual int32_t ReduceDamage(int32_t damage, ChangeHealthOrigin origin) = 0;
};

// A component of the healed object.
class IHealAmplifier {
public:
  virtual ~IHealAmplifier() = default;
  virtual int32_t Amplify(int32_t amount, ChangeHealthOrigin origin) = 0;
};

// A component of the attacker.
class IProjectileDamageAmplifier {
public:
  virtual ~IProjectileDamageAmplifier() = default;
  virtual int32_t AmplifyDamage(int32_t damage, SceneObject& target, const HitData& hit) = 0;
};

// A component of the killer. Called when it knocks down a player or kills one at once.
class IGround {
public:
  virtual ~IGround() = default;
  virtual void GroundPlayer(SceneObject& player) = 0;
};

}  // namespace Skelder
