#pragma once

#include "engine/Math.h"

// Placed things tell the other components of their objects through these.
namespace Skelder {

class ITrap {
public:
  virtual ~ITrap() = default;
  // It has caught somebody, who stands there.
  virtual void ActivateTrap(Vec3 position) = 0;
};

class IEggLandmineObserver {
public:
  virtual ~IEggLandmineObserver() = default;
  // An ally is healed, an enemy hurt.
  virtual void OnActivate(bool isAlly) = 0;
};

class IBarrelDestroyObserver {
public:
  virtual ~IBarrelDestroyObserver() = default;
  virtual void OnBarrelDestroyed() = 0;
};

}  // namespace Skelder
