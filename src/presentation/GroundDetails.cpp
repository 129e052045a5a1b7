#include "presentation/GroundDetails.h"

#include <array>

namespace Skelder {

namespace {

constexpr float Lying = 0.03f;  // high enough that the ground doesn't cover it

uint32_t AddPoint(Mesh& mesh, Vec2 place, float height, Color color) {
  // Keep the second texture coordinate at 0, or the vertex would bend in the wind.
  mesh.Vertices.push_back({{place.x, height, place.y}, {0, 1, 0}, {0, 0}, ToBytes(color)});
  return static_cast<uint32_t>(mesh.Vertices.size() - 1);
}

struct Mound {
  Vec2 Along;  // half its length, in the direction in which it lies
  float Width = 0, Height = Lying;
  Color Top, Sunny, Shady;  // at its middle, and at its edges
};
void AddMound(Mesh& mesh, Vec2 place, const Mound& mound) {
  constexpr int corners = 7;
  const Vec2 along = mound.Along, across = Vec2{-along.y, along.x}.Normalized() * mound.Width;
  const Vec2 toSun = Vec2{-0.77f, -0.64f};
  const uint32_t middle = AddPoint(mesh, place, mound.Height, mound.Top);
  for (int i = 0; i < corners; i++) {
    const float angle = 2 * Pi * static_cast<float>(i) / corners;
    const Vec2 way = along * std::cos(angle) + across * std::sin(angle);
    const float lit = 0.5f + 0.5f * Dot(way.Normalized(), toSun);
    AddPoint(mesh, place + way, Lying * 0.7f, Lerp(mound.Shady, mound.Sunny, lit));
    const auto next = static_cast<uint32_t>((i + 1) % corners);
    mesh.Indices.insert(mesh.Indices.end(),
                        {middle, middle + 1 + static_cast<uint32_t>(i), middle + 1 + next});
  }
}

Vec2 AnyWay(Random& random, float length) {
  const float angle = random.Range(0.f, 2 * Pi);
  return Vec2{std::cos(angle), std::sin(angle)} * length;
}

void AddPebbles(Mesh& mesh, Random& random, const GroundSpot& spot, Color stone) {
  const int count = random.Range(1, 4);
  for (int i = 0; i < count; i++) {
    const float size = random.Range(0.05f, 0.13f) / (1 + 0.4f * static_cast<float>(i));
    const Vec2 place = spot.Place + AnyWay(random, 0.28f * static_cast<float>(i));
    const Color color = Lerp(stone, {1, 1, 1}, random.Range(0.f, 0.18f));
    const Color shade = Lerp(color, {0.16f, 0.12f, 0.2f}, 0.5f);
    AddMound(mesh, place,
             {AnyWay(random, size), size * 0.75f, size * 0.8f, Lerp(color, {1, 1, 1}, 0.25f), color, shade});
  }
}

void AddLeaves(Mesh& mesh, Random& random, const GroundSpot& spot, int count,
               const std::array<Color, 3>& colors) {
  for (int i = 0; i < count; i++) {
    const Vec2 place = spot.Place + AnyWay(random, random.Range(0.f, 0.6f));
    const Vec2 along = AnyWay(random, random.Range(0.07f, 0.12f)), across = Vec2{-along.y, along.x} * 0.5f;
    const Color color = colors[static_cast<size_t>(random.Range(0, 3))];
    const Color dark = Lerp(color, {0.1f, 0.1f, 0.1f}, 0.25f);
    const uint32_t tip = AddPoint(mesh, place + along, Lying, dark);
    AddPoint(mesh, place + across, Lying * 1.5f, color);
    AddPoint(mesh, place - along, Lying, dark);
    AddPoint(mesh, place - across, Lying * 1.5f, color);
    mesh.Indices.insert(mesh.Indices.end(), {tip, tip + 1, tip + 2, tip, tip + 2, tip + 3});
  }
}

void AddCrack(Mesh& mesh, Random& random, const GroundSpot& spot) {
  constexpr int pieces = 4;
  const Color color = Lerp(spot.Land, {0.3f, 0.1f, 0.12f}, 0.42f);
  Vec2 place = spot.Place, way = AnyWay(random, 1);
  uint32_t last = 0;
  for (int i = 0; i <= pieces; i++) {
    const float width = 0.045f * (1 - std::abs(2 * static_cast<float>(i) / pieces - 1));
    const Vec2 side = Vec2{-way.y, way.x} * width;
    const uint32_t now = AddPoint(mesh, place + side, Lying, color);
    AddPoint(mesh, place - side, Lying, color);
    if (i > 0) mesh.Indices.insert(mesh.Indices.end(), {last, last + 1, now, now, last + 1, now + 1});
    last = now;
    way = (way + AnyWay(random, 0.75f)).Normalized();
    place = place + way * random.Range(0.18f, 0.4f);
  }
}

void AddDrift(Mesh& mesh, Random& random, const GroundSpot& spot) {
  // The wind has put all of them in the same direction.
  const Vec2 along = Vec2{0.95f, 0.3f} * random.Range(0.5f, 1.2f);
  const Color shade = Lerp(spot.Land, {0.55f, 0.68f, 0.86f}, 0.45f);
  AddMound(mesh, spot.Place, {along, along.Length() * 0.3f, 0.07f, {1, 1, 1}, spot.Land, shade});
}

void AddTrack(Mesh& mesh, Random& random, const GroundSpot& spot) {
  const Color trodden = Lerp(spot.Path, {0.35f, 0.22f, 0.12f}, 0.16f);
  AddMound(mesh, spot.Place,
           {spot.AlongPath * random.Range(0.35f, 0.8f), 0.07f, Lying, trodden, spot.Path, spot.Path});
}

}  // namespace

void AddGroundDetail(Mesh& mesh, Random& random, const GroundSpot& spot) {
  constexpr float shore = 0.1f, pathEdge = 0.22f;
  static constexpr std::array<Color, 3> dryLeaves{
      {{0.84f, 0.68f, 0.3f}, {0.8f, 0.48f, 0.24f}, {0.62f, 0.66f, 0.26f}}};
  static constexpr std::array<Color, 3> deepLeaves{
      {{0.56f, 0.42f, 0.22f}, {0.42f, 0.5f, 0.2f}, {0.7f, 0.5f, 0.22f}}};
  if (spot.ToWater < shore) return;
  const float chance = random.Value();
  const Color stone = Lerp(spot.Path, {0.6f, 0.56f, 0.56f}, 0.45f);
  if (spot.ToPath < 0)
    return chance < 0.6f ? AddTrack(mesh, random, spot) : AddPebbles(mesh, random, spot, stone);
  if (spot.ToPath < pathEdge && chance < 0.7f) return AddPebbles(mesh, random, spot, stone);
  switch (spot.Biome) {
    case BiomeType::Snow:
      if (chance < 0.6f) AddDrift(mesh, random, spot);
      return;
    case BiomeType::Rock:
      if (chance < 0.35f) return AddCrack(mesh, random, spot);
      if (chance < 0.6f) AddPebbles(mesh, random, spot, Lerp(spot.Land, {0.45f, 0.25f, 0.22f}, 0.3f));
      return;
    case BiomeType::GrassSavannah:
      if (chance < 0.2f) return AddPebbles(mesh, random, spot, stone);
      if (chance < 0.4f) AddLeaves(mesh, random, spot, 2, dryLeaves);
      return;
    case BiomeType::GrassDefault: {
      const bool isDeepWood = spot.Land.g < 0.68f;  // the land is dark where there are many trees
      if (isDeepWood && chance < 0.8f) return AddLeaves(mesh, random, spot, 5, deepLeaves);
      if (chance < 0.15f) return AddLeaves(mesh, random, spot, 2, dryLeaves);
      if (chance < 0.25f) AddPebbles(mesh, random, spot, stone);
      return;
    }
    default:
      return;
  }
}

}  // namespace Skelder
