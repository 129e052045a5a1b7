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
  Vec2 Origin, Target;  // whence it was thrown and where it lies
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

// A thrown bomb. It lies where it was aimed from the throw on; only pictures show it fly. Each side lets it
// go off by its own clock.
class TimeBombController : public GameNetworkBehaviour,
                           public ICollisionCheckerInterface,
                           public IPlayerOwner,
                           public IGameFixedUpdateObserver {
public:
  const TimeBombProperties& NetworkTimeBombProperties() const { return _timeBombProperties; }
  // A client that comes by later finds a bomb that has gone off. It shows nothing.
  bool HasExploded() const { return _hasExploded; }

  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;
  uint32_t GetOwnerId() const override { return _timeBombProperties->PlayerNetId; }

protected:
  void StartClientCallback() override;
  void FixedUpdateLoop() override;
  // On the server
  virtual void Explode() = 0;
  virtual float UnspawnDelay() const = 0;  // in seconds, after the explosion

  Synced<TimeBombProperties> _timeBombProperties{this};

private:
  bool _hasExploded = false;
};

class TimeBombInflictDamageController : public TimeBombController {
public:
  // Server, before it is spawned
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

// Also leaves the ground burning.
class TimeBombMolotovController final : public TimeBombInflictDamageController {
public:
  // Server, before it is spawned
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
