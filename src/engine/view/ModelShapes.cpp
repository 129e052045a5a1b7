/*
 * Turns a model's two meshes into one compact string and back, with a small loss of precision.
 * Packing reorders each mesh, rounds its vertices onto a lattice fitted to that mesh, and lets
 * meshoptimizer compress vertices and indices. The data carries no names, so reading must follow
 * the writing order exactly. A checksum of the model's text comes first and decides whether the
 * rest is read at all.
 */
#include "engine/view/ModelShapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <meshoptimizer.h>
#include <zlib.h>

#include "engine/Bytes.h"

namespace Skelder {

namespace {

constexpr float Whole = 255;           // of a share in one byte
constexpr float LargestPlace = 16383;  // along the longest side: a tenth of a pixel when it fills the screen
constexpr float LongestNormal = 511;

// The bytes are stored as they lie here. The checksum covers only the model's text, so after a
// change to this layout all shapes must be packed again.
struct PackedVertex {
  std::array<uint16_t, 3> Position;
  std::array<int16_t, 3> Normal;
  std::array<uint8_t, 2> Uv;
  std::array<uint8_t, 4> Tint;
  std::array<uint8_t, 2> Joints;
  std::array<uint8_t, 2> Weights;  // of the second joint, and of the outline
  uint16_t Unused = 0;             // whole words are packed better
};
// meshoptimizer only takes vertex sizes that are multiples of 4, and the fields without Unused
// make 22.
static_assert(sizeof(PackedVertex) == 24);

template <class Number>
Number Nearest(float value) {
  return static_cast<Number>(std::lround(value));
}

// Where the packed places begin, and how far apart they are.
struct Lattice {
  Vec3 Low;
  float Step;
};

// If the longest side is 2 units, a step is about 0.00012 units, and rounding moves a vertex by
// half a step at most along each axis. Joints beyond the second are lost.
PackedVertex Pack(const MeshVertex& vertex, const Lattice& lattice) {
  const Vec3 place = (vertex.Position - lattice.Low) / lattice.Step, normal = vertex.Normal * LongestNormal;
  // Clamping keeps the number within a byte. 0.5 becomes 128, which is read back as about 0.502.
  auto share = [](float value) { return Nearest<uint8_t>(std::clamp(value, 0.f, 1.f) * Whole); };
  return {.Position = {Nearest<uint16_t>(place.x), Nearest<uint16_t>(place.y), Nearest<uint16_t>(place.z)},
          .Normal = {Nearest<int16_t>(normal.x), Nearest<int16_t>(normal.y), Nearest<int16_t>(normal.z)},
          .Uv = {share(vertex.Uv.x), share(vertex.Uv.y)},
          .Tint = vertex.Tint,
          .Joints = {vertex.Joints[0], vertex.Joints[1]},
          .Weights = {vertex.Weights[1], vertex.Weights[2]}};
}

// The first weight isn't stored but is what the second leaves of 255: a second weight of 55 gives
// 200. So the two must add up to 255 before packing.
MeshVertex Unpack(const PackedVertex& packed, const Lattice& lattice) {
  auto vector = [](const auto& numbers) {
    return Vec3{static_cast<float>(numbers[0]), static_cast<float>(numbers[1]),
                static_cast<float>(numbers[2])};
  };
  // Normalizing also removes the factor of 511, so the normal needs no division.
  return {
      .Position = lattice.Low + vector(packed.Position) * lattice.Step,
      .Normal = vector(packed.Normal).Normalized(),
      .Uv = {static_cast<float>(packed.Uv[0]) / Whole, static_cast<float>(packed.Uv[1]) / Whole},
      .Tint = packed.Tint,
      .Joints = {packed.Joints[0], packed.Joints[1], 0, 0},
      .Weights = {static_cast<uint8_t>(255 - packed.Weights[0]), packed.Weights[0], packed.Weights[1], 0}};
}

void Write(ByteWriter& writer, const Mesh& mesh) {
  // In the order in which they are drawn, vertices are near those before them. That packs well, and draws
  // fast.
  std::vector<uint32_t> indices(mesh.Indices.size());
  std::vector<MeshVertex> vertices(mesh.Vertices.size());
  meshopt_optimizeVertexCache(indices.data(), mesh.Indices.data(), indices.size(), vertices.size());
  // Numbers the vertices by their first use and drops those that no triangle uses, so the list can
  // get shorter.
  vertices.resize(meshopt_optimizeVertexFetch(vertices.data(), indices.data(), indices.size(),
                                              mesh.Vertices.data(), vertices.size(), sizeof(MeshVertex)));
  const Vec3 half = mesh.GetBounds().Extents, low = mesh.GetBounds().Center - half;
  // The 1e-6 keeps the step above 0 when all vertices lie in one place, because Pack divides by
  // it.
  const Lattice lattice{low, std::max({half.x, half.y, half.z, 1e-6f}) * 2 / LargestPlace};
  std::vector<PackedVertex> packed;
  for (const MeshVertex& vertex : vertices) packed.push_back(Pack(vertex, lattice));

  for (float number : {low.x, low.y, low.z, lattice.Step}) writer.Float(number);
  // The decoders must be told both counts, so these go before the compressed data.
  writer.PackedUnsigned(packed.size());
  writer.PackedUnsigned(indices.size());
  Bytes bytes(meshopt_encodeVertexBufferBound(packed.size(), sizeof(PackedVertex)));
  bytes.resize(meshopt_encodeVertexBuffer(bytes.data(), bytes.size(), packed.data(), packed.size(),
                                          sizeof(PackedVertex)));
  writer.BytesWithSize(bytes);
  bytes.resize(meshopt_encodeIndexBufferBound(indices.size(), packed.size()));
  bytes.resize(meshopt_encodeIndexBuffer(bytes.data(), bytes.size(), indices.data(), indices.size()));
  writer.BytesWithSize(bytes);
}

MeshRef ReadMesh(ByteReader& reader, const std::string& name) {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name = name;
  Lattice lattice{};
  for (float* number : {&lattice.Low.x, &lattice.Low.y, &lattice.Low.z, &lattice.Step})
    *number = reader.Float();
  std::vector<PackedVertex> packed(reader.PackedUnsigned());
  mesh->Indices.resize(reader.PackedUnsigned());
  const Bytes vertices = reader.BytesWithSize(), indices = reader.BytesWithSize();
  // Both decoders return 0 on success.
  if (meshopt_decodeVertexBuffer(packed.data(), packed.size(), sizeof(PackedVertex), vertices.data(),
                                 vertices.size()) != 0 ||
      meshopt_decodeIndexBuffer(mesh->Indices.data(), mesh->Indices.size(), sizeof(uint32_t), indices.data(),
                                indices.size()) != 0)
    throw WireError("models/" + name + ".shapes: can't be unpacked");
  mesh->Vertices.reserve(packed.size());
  for (const PackedVertex& vertex : packed) mesh->Vertices.push_back(Unpack(vertex, lattice));
  mesh->Changed();
  return mesh;
}

int32_t SumOf(const std::string& text) {
  return static_cast<int32_t>(
      crc32(0, reinterpret_cast<const Bytef*>(text.data()), static_cast<uInt>(text.size())));
}

}  // namespace

std::string PackShapes(const ModelShapes& shapes, const std::string& text) {
  ByteWriter writer;
  writer.Int32(SumOf(text));
  Write(writer, *shapes.Shape);
  Write(writer, *shapes.FarShape);
  return {writer.Data().begin(), writer.Data().end()};
}

ModelShapes UnpackShapes(const std::string& packed, const std::string& text, const std::string& model) {
  ByteReader reader({reinterpret_cast<const uint8_t*>(packed.data()), packed.size()});
  // Both meshes stay empty then, and nothing is unpacked.
  if (reader.Int32() != SumOf(text)) return {};
  MeshRef near = ReadMesh(reader, model);
  return {near, ReadMesh(reader, model)};
}

}  // namespace Skelder
