#pragma once

#include <map>
#include <memory>

#include "engine/Fields.h"
#include "engine/SceneObject.h"
#include "engine/navigation/NavMesh.h"

namespace Skelder {

class World;

// The world's present navigation mesh, which belongs to the scene that was loaded last. Without a mesh, there
// are no paths.
class Navigation {
public:
  // Creates it on first use.
  static Navigation& Of(World& world);

  // Returns null if there is none.
  const NavMesh* Mesh() const { return _mesh.get(); }
  void SetMesh(std::shared_ptr<NavMesh> mesh);
  // Removes `mesh` if it is the present one.
  void DropMesh(const NavMesh* mesh);
  // Increases with each change of the mesh, for values that are calculated from it.
  int Version() const { return _version; }

  std::optional<Vec3> NearestPoint(Vec3 point, float within) const {
    return _mesh ? _mesh->NearestPoint(point, within) : std::nullopt;
  }
  bool FindPath(Vec3 from, Vec3 to, std::vector<Vec3>& corners, float otherGround = 1) const {
    corners.clear();
    return _mesh && _mesh->FindPath(from, to, corners, otherGround);
  }

  // These are kept when the mesh changes.
  int AddObstacle(std::vector<Vec2> corners);
  void RemoveObstacle(int id);

private:
  struct Obstacle {
    std::vector<Vec2> Corners;
    int InMesh;
  };
  std::shared_ptr<NavMesh> _mesh;
  std::map<int, Obstacle> _obstacles;
  int _lastObstacle = 0;
  int _version = 0;
};

// Blocks the ground under a box while it is enabled.
class NavMeshObstacle final : public Component {
protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  Vec2 _size{1, 1};
  int _id = 0;

public:
  static constexpr auto Fields = FieldList(Field("Size", &NavMeshObstacle::_size));
};

}  // namespace Skelder
