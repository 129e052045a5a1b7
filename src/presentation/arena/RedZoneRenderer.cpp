#include "presentation/arena/RedZoneRenderer.h"

#include <cmath>

#include "engine/view/Stage.h"
#include "presentation/QualityManager.h"
#include "presentation/ShaderConstants.h"

namespace Skelder {

void RedZoneRenderer::SetupRedZone() {
  const auto* manager = GetWorld().FindService<QualityManager>();
  if (manager && manager->Quality().Has("Reduce FX"))
    for (const auto& system : {_externalArea, _sparks}) system->GetObject().SetActive(false);
  UpdateRedZone(_initialRadius, GetObject().Position());
  for (const auto& system : {_fire, _externalArea, _sparks}) system->Play();
}

void RedZoneRenderer::UpdateRedZone(float safeRadius, Vec3 safeCenter) {
  _radius = safeRadius;
  _center = safeCenter;
  SnapFireParticlesToCircle();
  WriteToShaders();
  PlaceEmitters();
}

// Flames that are already burning move with the edge.
void RedZoneRenderer::SnapFireParticlesToCircle() {
  for (Particle& flame : _fire->Particles)
    flame.Position = _center + (flame.Position - _center).Normalized() * _radius;
}

void RedZoneRenderer::WriteToShaders() const {
  ShaderValues& globals = GetWorld().Service<Stage>().Globals;
  globals.Set(ShaderConstants::RedZoneRadius, _radius);
  globals.Set(ShaderConstants::RedZoneCenter, _center);
  globals.Set(ShaderConstants::RedZoneColor, _mainColor);
  globals.Set(ShaderConstants::RedZoneTransparency, _redZoneTransparency.At(_radius));
  globals.Set(ShaderConstants::RedZoneSmoothness, _smoothness);
  globals.Set(ShaderConstants::StrokeColor, _strokeColor);
  globals.Set(ShaderConstants::StrokeTransition, _strokeTransition);
  globals.Set(ShaderConstants::InnerBurnColor, _innerBurnColor);
  globals.Set(ShaderConstants::OuterBurnColor, _outerBurnColor);
  globals.Set(ShaderConstants::BurnColorTransition, _burnColorTransition);
}

float RedZoneRenderer::FacingDegrees() {
  const Camera* camera = GetWorld().Service<Stage>().MainCamera();
  if (!camera) return 90;
  const Vec3 eye = camera->GetObject().Position(), forward = camera->GetObject().Forward();
  // the point where the camera's line of sight meets the ground
  if (forward.y != 0) _focus = eye + forward * (-eye.y / forward.y);
  const Vec3 direction = _focus - _center;
  return std::atan2(direction.z, direction.x) / DegToRad;
}

void RedZoneRenderer::PlaceEmitters() {
  const float arc = _arc.At(_radius), start = FacingDegrees() - arc / 2;
  for (const auto& system : {_fire, _externalArea, _sparks}) {
    system->GetObject().SetPosition(_center);
    system->Emitter.Radius = _radius - _positionOffset;
    system->Emitter.Rotation.z = start;
    system->Emitter.Arc = arc;
    system->SizeMultiplier = _height.At(_radius);
    system->RateMultiplier = _emission.At(_radius);
  }
  // These flames burn on a band whose inner edge is the edge of the zone.
  const float thickness = _externalAreaLength.At(_radius);
  _externalArea->Emitter.RadiusThickness = thickness;
  _externalArea->Emitter.Radius = _radius / (1 - thickness);
}

void RedZoneRenderer::DisableCallback() {
  if (auto* stage = GetWorld().FindService<Stage>())
    stage->Globals.Set(ShaderConstants::RedZoneTransparency, 0.f);
}

}  // namespace Skelder
