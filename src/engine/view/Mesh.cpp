#include "engine/view/Mesh.h"

#include <algorithm>

namespace Skelder {

std::array<uint8_t, 4> ToBytes(Color color) {
  auto byte = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

const Bounds& Mesh::GetBounds() const {
  if (_bounds) return *_bounds;
  if (Vertices.empty()) return _bounds.emplace();
  Vec3 low = Vertices[0].Position, high = low;
  for (const MeshVertex& vertex : Vertices) {
    low = Min(low, vertex.Position);
    high = Max(high, vertex.Position);
  }
  return _bounds.emplace(Bounds::Around(low, high));
}

namespace {
void AddFace(Mesh& mesh, Vec3 corner, Vec3 right, Vec3 up, Vec3 normal) {
  auto first = static_cast<uint32_t>(mesh.Vertices.size());
  for (int i = 0; i < 4; i++) {
    float u = i == 1 || i == 2 ? 1.f : 0.f, v = i >= 2 ? 1.f : 0.f;
    mesh.Vertices.push_back({corner + right * u + up * v, normal, {u, 1 - v}});
  }
  for (uint32_t index : {0u, 3u, 2u, 0u, 2u, 1u}) mesh.Indices.push_back(first + index);
}
}  // namespace

MeshRef MakeQuad(float width, float height) {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name = "Quad";
  AddFace(*mesh, {-width / 2, -height / 2, 0}, {width, 0, 0}, {0, height, 0}, {0, 0, -1});
  mesh->Changed();
  return mesh;
}

MeshRef MakeGroundPlane(float width, float depth, int cells) {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name = "Plane";
  for (int z = 0; z <= cells; z++) {
    for (int x = 0; x <= cells; x++) {
      float u = static_cast<float>(x) / static_cast<float>(cells);
      float v = static_cast<float>(z) / static_cast<float>(cells);
      mesh->Vertices.push_back({{(u - 0.5f) * width, 0, (v - 0.5f) * depth}, {0, 1, 0}, {u, 1 - v}});
    }
  }
  auto row = static_cast<uint32_t>(cells + 1);
  for (uint32_t z = 0; z + 1 < row; z++) {
    for (uint32_t x = 0; x + 1 < row; x++) {
      uint32_t a = z * row + x;
      for (uint32_t index : {a, a + row, a + row + 1, a, a + row + 1, a + 1}) mesh->Indices.push_back(index);
    }
  }
  mesh->Changed();
  return mesh;
}

MeshRef MakeBox(Vec3 size) {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name = "Box";
  Vec3 h = size / 2;
  Vec3 x{size.x, 0, 0}, y{0, size.y, 0}, z{0, 0, size.z};
  AddFace(*mesh, {-h.x, -h.y, -h.z}, x, y, {0, 0, -1});
  AddFace(*mesh, {h.x, -h.y, h.z}, -x, y, {0, 0, 1});
  AddFace(*mesh, {h.x, -h.y, -h.z}, z, y, {1, 0, 0});
  AddFace(*mesh, {-h.x, -h.y, h.z}, -z, y, {-1, 0, 0});
  AddFace(*mesh, {-h.x, h.y, -h.z}, x, z, {0, 1, 0});
  AddFace(*mesh, {-h.x, -h.y, h.z}, x, -z, {0, -1, 0});
  mesh->Changed();
  return mesh;
}

}  // namespace Skelder
