/*
 * Draws a flat shape by giving a shader its radius, colours and angles on a plane that is scaled
 * to fit. Fields hold the settings and Own holds what the shader reads, so the setup methods write
 * both. ReloadUniforms copies all fields at once after a template has set them.
 */
#include "presentation/aims/CircleRenderer.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Stage.h"
#include "presentation/ShaderConstants.h"

namespace Skelder {

namespace {
constexpr ShaderProperty BorderSize = "_BorderSize", FillColor = "_FillColor", BorderColor = "_BorderColor",
                         FillFactor = "_FillFactor", Dir = "_Dir", EdgeSize = "_EdgeSize";
}

void CircleRenderer::Awake() {
  // A mesh means that ValuesSet has already done this work.
  if (!_quad) ReloadUniforms();
}

void CircleRenderer::ValuesSet() {
  Renderer::ValuesSet();
  ReloadUniforms();
}

void CircleRenderer::ReloadUniforms() {
  if (!SharedMaterial()) {
    if (Stage* stage = GetWorld().FindService<Stage>()) SetMaterial(stage->Materials.Get("GroundMark"));
  }
  // Also drops an outline that was set before; SetupOutline must then be called again.
  _quad = MakeGroundPlane(2, 2);
  Own.Set(ShaderConstants::Radius, _radius);
  Own.Set(BorderSize, _borderWidth);
  Own.Set(FillColor, _fillColor);
  Own.Set(BorderColor, _borderColor);
  Own.Set(FillFactor, _fillFactor);
  Own.Set(EdgeSize, _edgeWidth);
  Own.Set(Dir, _dir.Normalized());
  // The shader gets the angle to each side of the middle: 90 becomes 45, and a full circle 180.
  Own.Set(ShaderConstants::Angle, _angle / 2);
}

float CircleRenderer::Reach() const {
  return Own.Float(ShaderConstants::Radius) + Own.Float(BorderSize);
}

Matrix4 CircleRenderer::World() const {
  // The mesh is in units of Reach: radius 1.2 and border 0.1 scale it by 1.3.
  const Vec3 scale = GetObject().Scale() * Reach();
  return Matrix4::Place(GetObject().Position(), {}, {scale.x, 1, scale.z});
}

std::pair<Vec3, float> CircleRenderer::Ball() const {
  const Vec3 scale = GetObject().Scale();
  // A square's corner is about 1.414 times as far away as its side, so 1.5 covers it: with a reach
  // of 1.3, 1.95 against 1.84.
  return {GetObject().Position(), Reach() * 1.5f * std::max(scale.x, scale.z)};
}

void CircleRenderer::SetupCircleSize(float radius, float borderWidth) {
  _radius = radius;
  _borderWidth = borderWidth;
  Own.Set(ShaderConstants::Radius, radius);
  Own.Set(BorderSize, borderWidth);
}

void CircleRenderer::SetupCircleColor(Color fillColor, Color borderColor) {
  _fillColor = fillColor;
  _borderColor = borderColor;
  Own.Set(FillColor, fillColor);
  Own.Set(BorderColor, borderColor);
}

void CircleRenderer::SetupEdge(float width) {
  _edgeWidth = width;
  Own.Set(EdgeSize, width);
}

void CircleRenderer::SetupFillFactor(float factor) {
  _fillFactor = std::clamp(factor, 0.f, 1.f);
  Own.Set(FillFactor, _fillFactor);
}

void CircleRenderer::SetupSector(Vec3 direction, float angle) {
  _dir = ToVector2(direction).Normalized();
  _angle = angle;
  Own.Set(Dir, _dir);
  Own.Set(ShaderConstants::Angle, angle / 2);
}

void CircleRenderer::SetupOutline(std::span<const Vec2> corners) {
  if (corners.empty()) {
    _quad = MakeGroundPlane(2, 2);
    return;
  }
  if (!_outline) _outline = std::make_shared<Mesh>();
  _quad = _outline;
  _outline->Clear();
  _outline->Vertices.push_back({});
  // World() multiplies by the reach again, so corners keep their distance only while the size
  // stays the same. Set the size first, then the outline.
  const float half = Reach();
  for (Vec2 corner : corners) _outline->Vertices.push_back({.Position = ToVector3(corner / half)});
  auto count = static_cast<uint32_t>(corners.size());
  // A fan around vertex 0. The remainder closes it: with four corners, the last triangle is 0, 1,
  // 4.
  for (uint32_t i = 0; i < count; i++)
    _outline->Indices.insert(_outline->Indices.end(), {0, (i + 1) % count + 1, i + 1});
  _outline->Changed();
}

}  // namespace Skelder
