#pragma once

#include <cstdint>

#include "engine/Math.h"
#include "skills/SkillTypes.h"

// The interfaces between shooters or shots and the other components of their objects.
namespace Skelder {

class Collider;
class SceneObject;

// A component of the shooter: informed when it has used a weapon. All pieces of a shot have the same
// `projectileId`.
class IShootable {
public:
  virtual ~IShootable() = default;
  virtual void OnPlayerShot(SkillCategory category, SkillSubCategory subCategory, int16_t damage,
                            int32_t projectileId) = 0;
};

// A component of the shooter: changes the speed of its shots.
class IShootSpeedModifier {
public:
  virtual ~IShootSpeedModifier() = default;
  virtual float ShootSpeedModifier() const = 0;
};

// A component of the shooter: returns the share of the usual time that a sniper's aim takes.
class IAimTimeModifier {
public:
  virtual ~IAimTimeModifier() = default;
  virtual float AimTimePercent() const = 0;
};

// Follows a projectile. `hitPlayer` is 0 if no player was hit.
class IProjectile {
public:
  virtual ~IProjectile() = default;
  // According to this client's own calculation, the projectile has hit something.
  virtual void OnClientHitTarget() = 0;
  // The server's message, which arrives later, or is the only one.
  virtual void OnServerHitTarget(Vec3 position, uint32_t hitPlayer) = 0;
  virtual void OnServerMissedTarget() = 0;
  // Called on the server, also for the components of the shooter.
  virtual void ServerOnHit(SceneObject& owner, SceneObject& hitPlayer, int32_t projectileId) = 0;
};

// A component of things that hurt players who touch them: returns whether a point or a collider is in reach.
class ICollisionCheckerInterface {
public:
  virtual ~ICollisionCheckerInterface() = default;
  virtual bool CollideWithPoint(Vec3 point) const = 0;
  virtual bool CollidingWithCollider(const Collider& collider) const = 0;
};

}  // namespace Skelder
