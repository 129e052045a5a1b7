#pragma once

#include "engine/Math.h"

// The interfaces between placed things and the other components of their objects.
namespace Skelder {

class ITrap {
public:
  virtual ~ITrap() = default;
  // The trap has caught somebody at this position.
  virtual void ActivateTrap(Vec3 position) = 0;
};

class IEggLandmineObserver {
public:
  virtual ~IEggLandmineObserver() = default;
  // `isAlly` is true if the egg heals a team-mate, and false if it hurts an enemy.
  virtual void OnActivate(bool isAlly) = 0;
};

class IBarrelDestroyObserver {
public:
  virtual ~IBarrelDestroyObserver() = default;
  virtual void OnBarrelDestroyed() = 0;
};

}  // namespace Skelder
