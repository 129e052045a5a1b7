#include "engine/navigation/Navigation.h"

#include "engine/World.h"

namespace Skelder {

Navigation& Navigation::Of(World& world) {
  Navigation* navigation = world.FindService<Navigation>();
  return navigation ? *navigation : world.AddService<Navigation>();
}

void Navigation::SetMesh(std::shared_ptr<NavMesh> mesh) {
  _mesh = std::move(mesh);
  for (auto& [id, obstacle] : _obstacles) obstacle.InMesh = _mesh ? _mesh->AddObstacle(obstacle.Corners) : 0;
  _version++;
}

void Navigation::DropMesh(const NavMesh* mesh) {
  if (_mesh.get() == mesh) SetMesh(nullptr);
}

int Navigation::AddObstacle(std::vector<Vec2> corners) {
  int inMesh = _mesh ? _mesh->AddObstacle(corners) : 0;
  _obstacles[++_lastObstacle] = {std::move(corners), inMesh};
  _version++;
  return _lastObstacle;
}

void Navigation::RemoveObstacle(int id) {
  auto found = _obstacles.find(id);
  if (found == _obstacles.end()) return;
  if (_mesh) _mesh->RemoveObstacle(found->second.InMesh);
  _obstacles.erase(found);
  _version++;
}

void NavMeshObstacle::OnEnable() {
  Vec2 half = _size * 0.5f;
  std::vector<Vec2> corners;
  for (Vec3 corner :
       {Vec3{-half.x, 0, -half.y}, {half.x, 0, -half.y}, {half.x, 0, half.y}, {-half.x, 0, half.y}})
    corners.push_back(ToVector2(GetObject().ToWorld(corner)));
  _id = Navigation::Of(GetWorld()).AddObstacle(std::move(corners));
}

void NavMeshObstacle::OnDisable() {
  Navigation::Of(GetWorld()).RemoveObstacle(_id);
}

}  // namespace Skelder
