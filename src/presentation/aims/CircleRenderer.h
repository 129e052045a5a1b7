#pragma once

#include <span>

#include "engine/view/Renderer.h"

namespace Skelder {

// A shape on the ground around its object: a disc, a ring, a sector, or a wedge that fills from the middle.
class CircleRenderer final : public Renderer {
public:
  CircleRenderer() { CastsShadow = false; }

  void SetupCircleSize(float radius, float borderWidth);
  // The same with the border that it has.
  void SetupCircleSize(float radius) { SetupCircleSize(radius, _borderWidth); }
  void SetupCircleColor(Color fillColor, Color borderColor);
  // Makes the outer part of the border dark, so that a light shape can be seen on snow.
  void SetupEdge(float width);
  // How far it is filled from the middle, from 0 to 1.
  void SetupFillFactor(float factor);
  // `angle` is the whole opening in degrees, with `direction` in its middle. 360 is a circle.
  void SetupSector(Vec3 direction, float angle);

  // Only draws the part inside these corners. They must be in order around the middle and are given in units
  // from it. Without corners, everything is drawn.
  void SetupOutline(std::span<const Vec2> corners);

  float Radius() const { return _radius; }
  // The radius with its border, also if a template has changed these values of the shader.
  float Reach() const;
  Color Fill() const { return _fillColor; }
  Color Border() const { return _borderColor; }
  const Mesh* Shape() const override { return _quad.get(); }
  // Ignores the rotation of its object.
  Matrix4 World() const override;
  std::pair<Vec3, float> Ball() const override;

protected:
  void ValuesSet() override;
  void Awake() override;

private:
  void ReloadUniforms();

  float _radius = 1.2f, _borderWidth = 0.1f, _fillFactor = 1, _angle = 360, _edgeWidth = 0;
  Color _fillColor, _borderColor{0, 0, 0, 1};
  Vec2 _dir{1, 0};  // the middle of a sector
  MeshRef _quad, _outline;

public:
  static constexpr auto Fields = FieldListWith(
      Renderer::Fields, Field("Radius", &CircleRenderer::_radius), Field("Dir", &CircleRenderer::_dir),
      Field("BorderWidth", &CircleRenderer::_borderWidth), Field("FillFactor", &CircleRenderer::_fillFactor),
      Field("FillColor", &CircleRenderer::_fillColor), Field("BorderColor", &CircleRenderer::_borderColor),
      Field("Angle", &CircleRenderer::_angle), Field("EdgeWidth", &CircleRenderer::_edgeWidth));
};

}  // namespace Skelder
