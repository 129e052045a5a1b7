#pragma once

#include "engine/Math.h"

namespace Skelder {

enum class SkillCategory : int16_t;

// On a component of the main player: by which share it widens what the camera shows.
class IFovAmplifier {
public:
  virtual ~IFovAmplifier() = default;
  virtual float AdditionalFovPercentage() const = 0;
};

// The match's camera, as far as the main player decides about it. Absent where nothing is drawn.
class IMainPlayerCamera {
public:
  virtual ~IMainPlayerCamera() = default;

  // Zoom. While it is locked, only calls that ignore the lock change it.
  virtual void SetZoomLock(bool locked) = 0;
  virtual void ResetZoom() = 0;
  virtual void SetZoomForRange(float range, bool ignoreLock = false) = 0;

  // The camera looks ahead where the local player moves, and recoils when it shoots.
  virtual void InputMove(Vec2 direction) = 0;
  virtual void InputShoot(Vec2 direction, SkillCategory category) = 0;
};

}  // namespace Skelder
