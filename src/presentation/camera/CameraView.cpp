#include "presentation/camera/CameraView.h"

#include <cmath>

namespace Skelder {

CameraView::CameraView(float pitchDegrees, float fieldOfViewDegrees) {
  float pitch = pitchDegrees * DegToRad, view = fieldOfViewDegrees * DegToRad;
  SinePitch = std::sin(pitch);
  TangentView = std::tan(view);
  float correction =
      2 * std::cos(pitch) - SinePitch / std::tan(pitch + view / 2) - SinePitch / std::tan(pitch - view / 2);
  Correction = {0, SinePitch, correction / 2 - std::cos(pitch)};
}

}  // namespace Skelder
