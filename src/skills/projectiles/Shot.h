#pragma once

#include <cstdint>

#include "engine/Math.h"
#include "skills/SkillTypes.h"

// Shooters and shots tell and ask the other components of their objects through these.
namespace Skelder {

class Collider;
class SceneObject;

// On the shooter: it has used a weapon. `projectileId` is shared by all pieces of the shot.
class IShootable {
public:
  virtual ~IShootable() = default;
  virtual void OnPlayerShot(SkillCategory category, SkillSubCategory subCategory, int16_t damage,
                            int32_t projectileId) = 0;
};

// On the shooter: makes its shots faster or slower.
class IShootSpeedModifier {
public:
  virtual ~IShootSpeedModifier() = default;
  virtual float ShootSpeedModifier() const = 0;
};

// On the shooter: the share of the usual time that a sniper's aim needs to close.
class IAimTimeModifier {
public:
  virtual ~IAimTimeModifier() = default;
  virtual float AimTimePercent() const = 0;
};

// Follows what flies. `hitPlayer` is 0 where no player was hit.
class IProjectile {
public:
  virtual ~IProjectile() = default;
  // This client's own flight has met something.
  virtual void OnClientHitTarget() = 0;
  // The server's word, which comes later or alone.
  virtual void OnServerHitTarget(Vec3 position, uint32_t hitPlayer) = 0;
  virtual void OnServerMissedTarget() = 0;
  // On the server, also for the components of the shot's owner.
  virtual void ServerOnHit(SceneObject& owner, SceneObject& hitPlayer, int32_t projectileId) = 0;
};

// On what hurts whoever touches it: whether a point or a collider lies in its reach.
class ICollisionCheckerInterface {
public:
  virtual ~ICollisionCheckerInterface() = default;
  virtual bool CollideWithPoint(Vec3 point) const = 0;
  virtual bool CollidingWithCollider(const Collider& collider) const = 0;
};

}  // namespace Skelder
