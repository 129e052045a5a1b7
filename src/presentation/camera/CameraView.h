#pragma once

#include "engine/Math.h"

namespace Skelder {

// Where a camera stands that shows so much of the ground around a player.
struct CameraView {
  CameraView(float pitchDegrees, float fieldOfViewDegrees);

  // The distance from which `range` units are in view on each side.
  float ZoomFor(float range) const { return 2 * range * SinePitch / TangentView; }
  // From the player to the camera, for each unit of that distance. The player is then in the middle between
  // the upper and the lower edge of the ground that shows, and not in the middle of the picture.
  Vec3 Correction;

  float SinePitch, TangentView;
};

}  // namespace Skelder
