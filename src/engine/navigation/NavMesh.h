#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// A piece of ground from which a mesh is built: the hull of its corners belongs to an area, or is blocked.
struct NavShape {
  static constexpr int Blocked = -1;
  std::vector<Vec2> Corners;
  int Area = Blocked;
};

struct NavMeshSetup {
  Vec2 Low{-10, -10}, High{10, 10};
  float WalkerRadius = 0.5f;
  float CellSize = 1 / 3.f;
  float TileSize = 32;  // the size of the parts that are built anew when an obstacle changes
};

// The triangles of a mesh. Each has three indices and an area.
struct NavTriangulation {
  std::vector<Vec3> Vertices;
  std::vector<int> Indices;
  std::vector<int> Areas;
  const Vec3& Corner(size_t triangle, size_t corner) const {
    return Vertices[static_cast<size_t>(Indices[triangle * 3 + corner])];
  }
};

// Knows where one can walk on the ground, and finds paths. All heights are 0. Area 0 is normal ground.
class NavMesh {
public:
  // All ground inside the bounds belongs to area 0, except for the shapes. Later shapes cover earlier ones,
  // but blocked ground stays blocked.
  NavMesh(const NavMeshSetup& setup, std::vector<NavShape> shapes);
  // Reads what Save has returned. Throws ContentError for anything else.
  explicit NavMesh(std::string_view saved);
  NavMesh(NavMesh&&) noexcept;
  ~NavMesh();
  std::string Save() const;

  // Returns the nearest point on the mesh, or nothing if it is further away than `within`.
  std::optional<Vec3> NearestPoint(Vec3 point, float within) const;
  // Finds the corners of the shortest path, beginning with its start. Both ends must be at most 1 unit away
  // from the mesh. If `to` can't be reached, the path leads as near to it as possible. Returns false, and no
  // corners, if there is no path at all. A step on other ground than area 0 costs `otherGround` times as
  // much, at least 1.
  bool FindPath(Vec3 from, Vec3 to, std::vector<Vec3>& corners, float otherGround = 1) const;
  const NavTriangulation& Triangulation() const;

  // Blocks ground until the obstacle is removed. Rebuilds the tiles that it touches.
  int AddObstacle(std::vector<Vec2> corners);
  void RemoveObstacle(int id);

private:
  struct State;
  std::unique_ptr<State> _state;
};

}  // namespace Skelder
