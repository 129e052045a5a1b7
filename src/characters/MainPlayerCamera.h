#pragma once

#include "engine/Math.h"

namespace Skelder {

enum class SkillCategory : int16_t;

// Components of the main player that let the camera show more. Returns the share that is added.
class IFovAmplifier {
public:
  virtual ~IFovAmplifier() = default;
  virtual float AdditionalFovPercentage() const = 0;
};

// The part of the match's camera that the main player controls. Doesn't exist in programs that draw nothing.
class IMainPlayerCamera {
public:
  virtual ~IMainPlayerCamera() = default;

  // While the zoom is locked, only calls that ignore the lock change it.
  virtual void SetZoomLock(bool locked) = 0;
  virtual void ResetZoom() = 0;
  virtual void SetZoomForRange(float range, bool ignoreLock = false) = 0;

  // The camera looks ahead in the direction in which the local player moves, and shakes when it shoots.
  virtual void InputMove(Vec2 direction) = 0;
  virtual void InputShoot(Vec2 direction, SkillCategory category) = 0;
};

}  // namespace Skelder
