#pragma once

#include <cstdint>

// Bombs and fires tell the other components of their objects through these.
namespace Skelder {

class ITimeBomb {
public:
  virtual ~ITimeBomb() = default;
  // The thrown bomb meets the ground for the time with this number, from 0 on.
  virtual void OnBounce(int32_t numBounce, bool isWater) = 0;
  virtual void OnExplode() = 0;
};

// On a player: fire hurts it, each time that it does, and has ceased to.
class IFire {
public:
  virtual ~IFire() = default;
  virtual void OnFire() = 0;
  virtual void StopFire() = 0;
};

}  // namespace Skelder
