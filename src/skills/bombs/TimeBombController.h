#pragma once

#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/PlayerOwner.h"
#include "skills/SkillTypes.h"
#include "skills/bombs/FireAreaDamageController.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

struct TimeBombProperties : Owner {
  Skelder::Tick SpawnTick, ExplosionTick;
  float Radius = 0;
  int16_t Damage = 0;
  Vec2 Origin, Target;  // where it was thrown from and where it lies
  SkillSubCategory SubCategory = SkillSubCategory::None;
  SkillRarity Rarity = SkillRarity::None;
  int32_t AttackId = 0;
  bool HasSlow = false;

  static constexpr auto Fields = FieldListWith(
      Owner::Fields, Field("SpawnTick", &TimeBombProperties::SpawnTick),
      Field("ExplosionTick", &TimeBombProperties::ExplosionTick),
      Field("Radius", &TimeBombProperties::Radius), Field("Damage", &TimeBombProperties::Damage),
      Field("Origin", &TimeBombProperties::Origin), Field("Target", &TimeBombProperties::Target),
      Field("SubCategory", &TimeBombProperties::SubCategory), Field("Rarity", &TimeBombProperties::Rarity),
      Field("AttackId", &TimeBombProperties::AttackId), Field("HasSlow", &TimeBombProperties::HasSlow));
};

// A thrown bomb. From the beginning, it lies where it was aimed; only its picture flies there. Server and
// clients each time the explosion themselves.
class TimeBombController : public GameNetworkBehaviour,
                           public ICollisionCheckerInterface,
                           public IPlayerOwner,
                           public IGameFixedUpdateObserver {
public:
  const TimeBombProperties& NetworkTimeBombProperties() const { return _timeBombProperties; }
  // A client that comes near later finds a bomb that has exploded, and shows nothing.
  bool HasExploded() const { return _hasExploded; }

  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;
  uint32_t GetOwnerId() const override { return _timeBombProperties->PlayerNetId; }

protected:
  void StartClientCallback() override;
  void FixedUpdateLoop() override;
  // Server only
  virtual void Explode() = 0;
  virtual float UnspawnDelay() const = 0;  // seconds after the explosion

  Synced<TimeBombProperties> _timeBombProperties{this};

private:
  bool _hasExploded = false;
};

class TimeBombInflictDamageController : public TimeBombController {
public:
  // Server only, before the object is spawned.
  void SetupTimeBombDamage(const TimeBombProperties& bombProperties, int32_t knockBack) {
    _timeBombProperties = bombProperties;
    _knockBack = knockBack;
  }

protected:
  void Explode() override;
  float UnspawnDelay() const override { return 5; }

private:
  int32_t _knockBack = 0;
};

// Also sets the ground on fire.
class TimeBombMolotovController final : public TimeBombInflictDamageController {
public:
  // Server only, before the object is spawned.
  void SetupTimeBombMolotov(const TimeBombProperties& bombProperties,
                            const FireAreaDamageProperties& fireProperties, int32_t knockBack) {
    SetupTimeBombDamage(bombProperties, knockBack);
    _fireProperties = fireProperties;
  }

protected:
  void Explode() override;
  float UnspawnDelay() const override { return 0; }

private:
  FireAreaDamageProperties _fireProperties;
};

}  // namespace Skelder
