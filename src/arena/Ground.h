#pragma once

#include "arena/ArenaFile.h"

namespace Skelder {

// Returns a smooth line through the points.
std::vector<Vec2> SmoothLine(const std::vector<Vec2>& points);

// A value for each square unit of the ground, interpolated between them.
class GroundField {
public:
  static constexpr int Side = 512;
  static constexpr float Edge = Side / 2.f;
  GroundField() : _values(Side * Side) {}
  float& Cell(int x, int y) { return _values[static_cast<size_t>(y * Side + x)]; }
  static Vec2 PlaceOf(int x, int y) {
    return {static_cast<float>(x) + 0.5f - Edge, static_cast<float>(y) + 0.5f - Edge};
  }
  float At(Vec2 place) const;

private:
  std::vector<float> _values;
};

// Calculates the ground at each place from the description: land, region, water or path.
class Ground {
public:
  explicit Ground(const ArenaFile& file);

  // The distances to the sea, to the nearest path and to the nearest water. They are negative inside these.
  float ToSea(Vec2 place) const { return _sea.At(place); }
  float ToPath(Vec2 place) const { return _path.At(place); }
  float ToWater(Vec2 place) const { return _water.At(place); }
  // The index of the nearest water, or -1. Ice counts as water.
  int NearestWater(Vec2 place) const;
  bool IsIce(Vec2 place) const;
  int RegionAt(Vec2 place) const;
  // True where a path crosses water.
  bool IsBridge(Vec2 place) const { return ToPath(place) < 0 && ToWater(place) < 0 && !IsIce(place); }

  const std::vector<std::vector<Vec2>>& WaterLines() const { return _waterLines; }
  const std::vector<std::vector<Vec2>>& PathLines() const { return _pathLines; }
  // The outline of the land.
  std::vector<Vec2> Shore() const;

private:
  float SeaAt(Vec2 place) const;

  const ArenaFile& _file;
  std::vector<std::vector<Vec2>> _waterLines, _pathLines;
  GroundField _sea, _path, _water, _nearestWater, _region;
};

// Smooth random values from -1 to 1. Hills and valleys are about `size` units wide.
float Noise(Vec2 place, float size, uint32_t seed);

}  // namespace Skelder
