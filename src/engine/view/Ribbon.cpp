#include "engine/view/Ribbon.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Camera.h"

namespace Skelder {

std::pair<Vec3, float> Ribbon::Ball() const {
  std::vector<Vec3> points;
  Collect(points);
  if (points.size() < 2) return {GetObject().Position(), 0};
  Vec3 low = points[0], high = low;
  for (Vec3 p : points) {
    low = Min(low, p);
    high = Max(high, p);
  }
  Bounds bounds = Bounds::Around(low, high);
  return {bounds.Center, bounds.Radius() + Width};
}

void Ribbon::Prepare(const Camera& camera) {
  if (!_mesh) {
    _mesh = std::make_shared<Mesh>();
    _mesh->Name = "Ribbon";
  }
  _mesh->Clear();
  std::vector<Vec3> points;
  Collect(points);
  float length = 0;
  for (size_t i = 1; i < points.size(); i++) length += Distance(points[i - 1], points[i]);
  if (points.size() < 2 || length <= 0) return;

  Vec3 eye = camera.GetObject().Position();
  float passed = 0;
  Vec3 side;
  for (size_t i = 0; i < points.size(); i++) {
    if (i > 0) passed += Distance(points[i - 1], points[i]);
    Vec3 before = i > 0 ? (points[i] - points[i - 1]).Normalized() : Vec3{};
    Vec3 after = i + 1 < points.size() ? (points[i + 1] - points[i]).Normalized() : Vec3{};
    Vec3 along = (before + after).Normalized();
    Vec3 view = Facing == RibbonFacing::Ground ? Vec3{0, -1, 0} : points[i] - eye;
    Vec3 across = Cross(along, view).Normalized();
    if (across != Vec3{}) side = across;  // otherwise the same as at the last point
    // Keeps the width at corners, unless they are too sharp.
    float corner = i > 0 && i + 1 < points.size() ? std::max(Dot(along, after), 0.4f) : 1;
    float share = passed / length, half = Width * WidthOverLength.At(share) / 2 / corner;
    auto tint = ToBytes(ColorOverLength.At(share));
    float u = TilesPicture ? passed : share;
    _mesh->Vertices.push_back({points[i] + side * half, {0, 1, 0}, {u, 0}, tint});
    _mesh->Vertices.push_back({points[i] - side * half, {0, 1, 0}, {u, 1}, tint});
    if (i == 0) continue;
    auto last = static_cast<uint32_t>(i * 2);
    for (uint32_t index : {last - 2, last, last + 1, last - 2, last + 1, last - 1})
      _mesh->Indices.push_back(index);
  }
  _mesh->Changed();
}

void LineRenderer::Collect(std::vector<Vec3>& points) const {
  for (Vec3 point : Points) points.push_back(InWorld ? point : GetObject().ToWorld(point));
}

void TrailRenderer::OnLateFrame() {
  double now = GetWorld().Time.GameSeconds;
  if (Emitting) {
    if (!_wasEmitting) Clear();  // don't connect it with the old trail
    Vec3 place = GetObject().Position();
    // The first point moves with the object. When it is far enough from the next point, it stays there.
    if (_points.size() < 2 || Distance(_points[1].Place, place) >= SmallestStep) {
      _points.push_front({place, now});
    } else {
      _points.front() = {place, now};
    }
  }
  _wasEmitting = Emitting;
  while (!_points.empty() && now - _points.back().At > Seconds) _points.pop_back();
}

void TrailRenderer::Collect(std::vector<Vec3>& points) const {
  for (const Point& point : _points) points.push_back(point.Place);
}

}  // namespace Skelder
