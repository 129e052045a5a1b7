#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// A piece of ground for building a mesh: the hull of its corners is of that area, or nobody walks there.
struct NavShape {
  static constexpr int Blocked = -1;
  std::vector<Vec2> Corners;
  int Area = Blocked;
};

struct NavMeshSetup {
  Vec2 Low{-10, -10}, High{10, 10};
  float WalkerRadius = 0.5f;
  float CellSize = 1 / 3.f;
  float TileSize = 32;  // what is rebuilt when an obstacle comes or goes
};

// The triangles of a mesh, three indices and one area each.
struct NavTriangulation {
  std::vector<Vec3> Vertices;
  std::vector<int> Indices;
  std::vector<int> Areas;
  const Vec3& Corner(size_t triangle, size_t corner) const {
    return Vertices[static_cast<size_t>(Indices[triangle * 3 + corner])];
  }
};

// Where one can walk on the ground plane, and the ways there. Everything lies at height 0. Area 0 is the
// usual ground.
class NavMesh {
public:
  // All ground within the bounds is of area 0 but for the shapes, of which later ones cover earlier ones;
  // blocked ground stays blocked.
  NavMesh(const NavMeshSetup& setup, std::vector<NavShape> shapes);
  // From what Save returned. Throws ContentError when it is anything else.
  explicit NavMesh(std::string_view saved);
  NavMesh(NavMesh&&) noexcept;
  NavMesh& operator=(NavMesh&&) noexcept;
  ~NavMesh();
  std::string Save() const;

  // The nearest point of the mesh, none when it is farther away than `within`.
  std::optional<Vec3> NearestPoint(Vec3 point, float within) const;
  // The corners of the shortest way, start first. Both ends must lie within 1 of the mesh. When there is no
  // way to `to`, it leads as near as one can get. False, and no corners, when there is none at all.
  // A step on ground of another area than 0 costs as much as `otherGround` steps on area 0, at least 1.
  bool FindPath(Vec3 from, Vec3 to, std::vector<Vec3>& corners, float otherGround = 1) const;
  const NavTriangulation& Triangulation() const;

  // Blocked ground that comes and goes. Rebuilds the tiles that it touches.
  int AddObstacle(std::vector<Vec2> corners);
  void RemoveObstacle(int id);

private:
  struct State;
  std::unique_ptr<State> _state;
};

}  // namespace Skelder
