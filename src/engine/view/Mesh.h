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
  // Up to two joints of a model move a vertex; their weights add up to 255. The third weight is how thick its
  // outline is.
  std::array<uint8_t, 4> Joints{};
  std::array<uint8_t, 4> Weights{255, 0, 0, 0};
};
std::array<uint8_t, 4> ToBytes(Color color);

// Triangles, listed clockwise as seen from their front. Shared by all that show it; after a change in place,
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
  // Tells this mesh from all others, also after its end.
  const std::shared_ptr<const char>& Identity() const { return _identity; }
  const Bounds& GetBounds() const;

  void RecomputeNormals();
  void Clear() {
    Vertices.clear();
    Indices.clear();
  }

private:
  std::shared_ptr<const char> _identity = std::make_shared<const char>();
  uint64_t _version = 0;
  mutable std::optional<Bounds> _bounds;  // measured when first asked for
};
using MeshRef = std::shared_ptr<Mesh>;

// Simple ones, around the origin. Pictures on them stand upright: their v runs down, or towards the viewer.
MeshRef MakeQuad(float width, float height);  // upright, seen from behind (-z)
MeshRef MakeGroundPlane(float width, float depth, int cells = 1);
MeshRef MakeBox(Vec3 size);

}  // namespace Skelder
