#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/view/Matrix.h"

namespace Skelder {

struct MeshVertex {
  Vec3 Position;
  Vec3 Normal{0, 1, 0};
  Vec2 Uv;
  std::array<uint8_t, 4> Tint{255, 255, 255, 255};
  // A vertex is moved by up to two joints. Their weights add up to 255. The third weight is the thickness of
  // its outline.
  std::array<uint8_t, 4> Joints{};
  std::array<uint8_t, 4> Weights{255, 0, 0, 0};
};
std::array<uint8_t, 4> ToBytes(Color color);

// Triangles, whose corners are clockwise when seen from the front. All users share the mesh. After a change,
// call Changed.
class Mesh {
public:
  Mesh() = default;
  Mesh(const Mesh&) = delete;
  std::string Name;
  std::vector<MeshVertex> Vertices;
  std::vector<uint32_t> Indices;

  void Changed() {
    _version++;
    _bounds.reset();
  }
  uint64_t Version() const { return _version; }
  // Identifies this mesh, even after its destruction.
  const std::shared_ptr<const char>& Identity() const { return _identity; }
  const Bounds& GetBounds() const;

  void Clear() {
    Vertices.clear();
    Indices.clear();
  }

private:
  std::shared_ptr<const char> _identity = std::make_shared<const char>();
  uint64_t _version = 0;
  mutable std::optional<Bounds> _bounds;  // calculated when it is first needed
};
using MeshRef = std::shared_ptr<Mesh>;

// Simple meshes around the origin. Pictures on them are upright: v points down, or towards the viewer.
MeshRef MakeQuad(float width, float height);  // upright, and visible from behind (-z)
MeshRef MakeGroundPlane(float width, float depth, int cells = 1);
MeshRef MakeBox(Vec3 size);

}  // namespace Skelder
