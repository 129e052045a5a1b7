#pragma once

#include <span>

#include "engine/view/Renderer.h"

namespace Skelder {

// A mark on the ground around its object: a disc, a ring, a sector, or a wedge that fills from its middle.
class CircleRenderer final : public Renderer {
public:
  CircleRenderer() { CastsShadow = false; }

  void SetupCircleSize(float radius, float borderWidth);
  void SetupCircleColor(Color fillColor, Color borderColor);
  // How much of the border is dark, at its outside: so that a light mark is seen on snow.
  void SetupEdge(float width);
  // From 0 to 1: how far from the middle it is filled.
  void SetupFillFactor(float factor);
  // `angle` is the whole opening in degrees, around the direction; 360 is a circle.
  void SetupSector(Vec3 direction, float angle);

  // Only what lies within these corners, in order around the middle and in units from it; none is all of it.
  void SetupOutline(std::span<const Vec2> corners);

  float Radius() const { return _radius; }
  const Mesh* Shape() const override { return _quad.get(); }
  // Its directions are the world's, however its object has turned.
  Matrix4 World() const override;
  std::pair<Vec3, float> Ball() const override {
    return {GetObject().Position(), (_radius + _borderWidth) * 1.5f};
  }

protected:
  void ValuesSet() override;
  void Awake() override;

private:
  void ReloadUniforms();

  float _radius = 5, _borderWidth = 0.1f, _fillFactor = 1, _angle = 360, _edgeWidth = 0;
  Color _fillColor, _borderColor{0, 0, 0, 1};
  Vec2 _dir{1, 0};
  MeshRef _quad, _outline;

public:
  static constexpr auto Fields = FieldListWith(
      Renderer::Fields, Field("Radius", &CircleRenderer::_radius),
      Field("BorderWidth", &CircleRenderer::_borderWidth), Field("FillFactor", &CircleRenderer::_fillFactor),
      Field("FillColor", &CircleRenderer::_fillColor), Field("BorderColor", &CircleRenderer::_borderColor),
      Field("Angle", &CircleRenderer::_angle), Field("EdgeWidth", &CircleRenderer::_edgeWidth));
};

}  // namespace Skelder
