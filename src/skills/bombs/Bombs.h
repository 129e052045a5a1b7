#pragma once

#include <cstdint>

// The interfaces between bombs or fires and the other components of their objects.
namespace Skelder {

class ITimeBomb {
public:
  virtual ~ITimeBomb() = default;
  // The thrown bomb touches the ground. `numBounce` counts from 0.
  virtual void OnBounce(int32_t numBounce, bool isWater) = 0;
  virtual void OnExplode() = 0;
};

// A player's components: informed each time that fire hurts the player, and when it stops burning.
class IFire {
public:
  virtual ~IFire() = default;
  virtual void OnFire() = 0;
  virtual void StopFire() = 0;
};

}  // namespace Skelder
