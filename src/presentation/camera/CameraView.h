#pragma once

#include "engine/Math.h"

namespace Skelder {

// Where to put a camera so that it shows a certain amount of ground around a player.
struct CameraView {
  CameraView(float pitchDegrees, float fieldOfViewDegrees);

  // Returns the distance at which `range` units are visible on each side.
  float ZoomFor(float range) const { return 2 * range * SinePitch / TangentView; }
  // The vector from the player to the camera for each unit of that distance. Equally much ground is visible
  // in front of the player and behind it, so the player isn't exactly in the middle of the picture.
  Vec3 Correction;

  float SinePitch, TangentView;
};

}  // namespace Skelder
