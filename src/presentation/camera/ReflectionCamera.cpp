#include "presentation/camera/ReflectionCamera.h"

#include <array>

#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

namespace {
constexpr ShaderProperty ReflectionTexID = "_reflectionLight";
}

void ReflectionCamera::OnEnable() {
  ValidateRT();
  if (_reflectionCamera) _reflectionCamera->SetEnabled(true);
}

void ReflectionCamera::OnDisable() {
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage) return;
  if (!_solidColorTexture) {
    constexpr std::array<uint8_t, 4> transparent{};
    _solidColorTexture = stage->View().Canvas().MakeTexture(1, 1, transparent.data());
  }
  if (_reflectionCamera) _reflectionCamera->SetEnabled(false);
  stage->Globals.SetTexture(ReflectionTexID, _solidColorTexture);
}

void ReflectionCamera::OnDestroy() {
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage || !_solidColorTexture) return;
  stage->Globals.SetTexture(ReflectionTexID, 0);
  stage->View().Canvas().DropTexture(_solidColorTexture);
}

void ReflectionCamera::ValidateRT() {
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage || !_reflectionCamera) return;
  const ScreenInfo& screen = stage->View().Window().Screen();
  const int width = screen.Width / downscale, height = screen.Height / downscale;
  if (!_reflectionRT || _reflectionRT->Setup.Width != width || _reflectionRT->Setup.Height != height)
    _reflectionRT = stage->MakeTexture({width, height});
  _reflectionCamera->Target = _reflectionRT;
  stage->Globals.SetTexture(ReflectionTexID, _reflectionRT->Id);
}

void ReflectionCamera::OnLateFrame() {
  ValidateRT();
  if (!_cameraToReflect || !_reflectionCamera) return;
  const SceneObject& eye = _cameraToReflect->GetObject();
  const Vec3 position = eye.Position(), forward = eye.Forward(), up = eye.Rotation() * Vec3{0, 1, 0};
  _reflectionCamera->GetObject().SetPlace(
      {position.x, 2 * _reflectionPlane - position.y, position.z},
      Quat::LookRotation({forward.x, -forward.y, forward.z}, {-up.x, up.y, -up.z}));

  const Matrix4 toCamera = _reflectionCamera->WorldToCamera(), projection = _cameraToReflect->Projection();
  const Vec4 clipPlane = toCamera.Inverse().Transposed() * Vec4(0, 1, 0, 0);
  _reflectionCamera->OwnProjection = CreateObliqueProjectionMatrix(projection, clipPlane);
  // Don't use the projection above for this, because its far plane cuts through the view.
  _reflectionCamera->CullingMatrix = projection * toCamera;
}

Matrix4 ReflectionCamera::CreateObliqueProjectionMatrix(Matrix4 projection, Vec4 clipPlane) {
  auto& P = projection.At;
  auto sign = [](float value) { return static_cast<float>((value > 0) - (value < 0)); };
  auto dot = [](Vec4 a, Vec4 b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; };
  const Vec4 corner{(sign(clipPlane.x) + P[0][2]) / P[0][0], (sign(clipPlane.y) + P[1][2]) / P[1][1], -1,
                    (1 + P[2][2]) / P[2][3]};
  const float scale = 2 * dot({P[3][0], P[3][1], P[3][2], P[3][3]}, corner) / dot(clipPlane, corner);
  P[2] = {clipPlane.x * scale - P[3][0], clipPlane.y * scale - P[3][1], clipPlane.z * scale - P[3][2],
          clipPlane.w * scale - P[3][3]};
  return projection;
}

Matrix4 ComputeWiderCullingMatrix(const Camera& camera) {
  constexpr float wider = 1.2f;
  return Matrix4::Perspective(camera.FieldOfView * wider, camera.Aspect(), camera.NearPlane,
                              camera.FarPlane) *
         camera.WorldToCamera();
}

}  // namespace Skelder
