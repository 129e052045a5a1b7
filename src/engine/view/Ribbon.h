#pragma once

#include <deque>
#include <vector>

#include "engine/Curve.h"
#include "engine/view/Renderer.h"

namespace Skelder {

enum class RibbonFacing {
  Camera,
  Ground  // lies flat
};
constexpr auto EnumTable(RibbonFacing) {
  return EnumNames<RibbonFacing>({{"Camera", RibbonFacing::Camera}, {"Ground", RibbonFacing::Ground}});
}

// A band through several points. Its width and colour change from its start (0) to its end (1).
class Ribbon : public Renderer {
public:
  Ribbon() { CastsShadow = false; }

  float Width = 0.2f;
  Curve WidthOverLength = 1;
  Gradient ColorOverLength{Color()};
  RibbonFacing Facing = RibbonFacing::Camera;
  // Repeats the picture once per unit, instead of showing it once.
  bool TilesPicture = false;
  static constexpr auto Fields = FieldListWith(
      Renderer::Fields, Field("Width", &Ribbon::Width), Field("WidthOverLength", &Ribbon::WidthOverLength),
      Field("ColorOverLength", &Ribbon::ColorOverLength), Field("Facing", &Ribbon::Facing),
      Field("TilesPicture", &Ribbon::TilesPicture));

  void Prepare(const Camera& camera) override;
  const Mesh* Shape() const override { return _mesh.get(); }
  Matrix4 World() const override { return {}; }
  std::pair<Vec3, float> Ball() const override;

protected:
  // Returns its points in the world, in order.
  virtual void Collect(std::vector<Vec3>& points) const = 0;

private:
  MeshRef _mesh;
};

// A band through points that stay until they are changed.
class LineRenderer final : public Ribbon {
public:
  std::vector<Vec3> Points;
  bool InWorld = false;  // otherwise the points move with the object
  static constexpr auto Fields = FieldListWith(Ribbon::Fields, Field("Points", &LineRenderer::Points),
                                               Field("InWorld", &LineRenderer::InWorld));

protected:
  void Collect(std::vector<Vec3>& points) const override;
};

// A band behind a moving object. It fades after some time.
class TrailRenderer final : public Ribbon, public ILateFrameObserver {
public:
  float Seconds = 0.4f;
  float SmallestStep = 0.1f;  // the distance between its points
  bool Emitting = true;
  static constexpr auto Fields = FieldListWith(Ribbon::Fields, Field("Seconds", &TrailRenderer::Seconds),
                                               Field("SmallestStep", &TrailRenderer::SmallestStep),
                                               Field("Emitting", &TrailRenderer::Emitting));

  void Clear() { _points.clear(); }
  void OnLateFrame() override;

protected:
  void OnDisable() override { Clear(); }
  void Collect(std::vector<Vec3>& points) const override;

private:
  struct Point {
    Vec3 Place;
    double At;  // game time
  };
  std::deque<Point> _points;  // the newest first; while it emits, the first one moves with the object
  bool _wasEmitting = false;
};

}  // namespace Skelder
