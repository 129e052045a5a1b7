#pragma once

#include <array>

#include "engine/Curve.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/BaseRendererController.h"

namespace Skelder {

// Shows the safe circle. All shaders of the arena read the circle and change the colour of what is outside,
// so this class draws no ground. It lets a fire burn along the edge: all around a small circle, but only near
// the camera for a large one.
class RedZoneRenderer final : public BaseRenderer {
public:
  void SetupRedZone();
  void UpdateRedZone(float safeRadius, Vec3 safeCenter);

protected:
  void DisableCallback() override;

private:
  void SnapFireParticlesToCircle();
  void WriteToShaders() const;
  void PlaceEmitters();
  // Returns the direction from the centre to the point at which the camera looks, in degrees from the x axis
  // towards z.
  float FacingDegrees();

  // The curves run over the radius of the zone.
  float _initialRadius = 400;
  Color _mainColor{1, 0, 0, 1}, _strokeColor{1, 0.92156863f, 0.015686275f, 1};
  Color _innerBurnColor{1, 0, 0, 1}, _outerBurnColor{1, 0, 1, 1};
  float _smoothness = 1, _strokeTransition = 1, _burnColorTransition = 10;  // widths in units
  Curve _redZoneTransparency{{{10, 0.3f}, {100, 0.5f}}};
  Curve _emission{{{0, 2}, {100, 4}}};
  Curve _height{{{0, 8}, {100, 5}}};
  Curve _externalAreaLength{{{0, 0.6f}, {100, 0.1f}}};
  Curve _arc{{{10, 360}, {100, 5}}};
  float _positionOffset = -1;
  Ref<ParticleSystem> _fire, _externalArea, _sparks;

  float _radius = 400;
  Vec3 _center, _focus;

public:
  static constexpr auto Fields = FieldList(
      Field("InitialRadius", &RedZoneRenderer::_initialRadius),
      Field("MainColor", &RedZoneRenderer::_mainColor), Field("StrokeColor", &RedZoneRenderer::_strokeColor),
      Field("InnerBurnColor", &RedZoneRenderer::_innerBurnColor),
      Field("OuterBurnColor", &RedZoneRenderer::_outerBurnColor),
      Field("Smoothness", &RedZoneRenderer::_smoothness),
      Field("StrokeTransition", &RedZoneRenderer::_strokeTransition),
      Field("BurnColorTransition", &RedZoneRenderer::_burnColorTransition),
      Field("RedZoneTransparency", &RedZoneRenderer::_redZoneTransparency),
      Field("Emission", &RedZoneRenderer::_emission), Field("Height", &RedZoneRenderer::_height),
      Field("ExternalAreaLength", &RedZoneRenderer::_externalAreaLength),
      Field("Arc", &RedZoneRenderer::_arc), Field("PositionOffset", &RedZoneRenderer::_positionOffset),
      Field("Fire", &RedZoneRenderer::_fire), Field("ExternalArea", &RedZoneRenderer::_externalArea),
      Field("Sparks", &RedZoneRenderer::_sparks));
};

}  // namespace Skelder
