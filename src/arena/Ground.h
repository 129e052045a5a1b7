#pragma once

#include "arena/ArenaFile.h"

namespace Skelder {

// A line through its points, without corners.
std::vector<Vec2> SmoothLine(const std::vector<Vec2>& points);

// Values of the ground, one a unit, read smoothly between them.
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

// Answers for every place what ground the description puts there: land, region, water or path.
class Ground {
public:
  explicit Ground(const ArenaFile& file);

  // Distances to an edge, negative inside it: the sea, the nearest path, the nearest water.
  float ToSea(Vec2 place) const { return _sea.At(place); }
  float ToPath(Vec2 place) const { return _path.At(place); }
  float ToWater(Vec2 place) const { return _water.At(place); }
  // Which water that is; -1 when there is none. Ice is one of them.
  int NearestWater(Vec2 place) const;
  bool IsIce(Vec2 place) const;
  int RegionAt(Vec2 place) const;
  // Whether a path leads over the water here.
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

// Smooth random values from -1 to 1, about `size` units wide.
float Noise(Vec2 place, float size, uint32_t seed);

}  // namespace Skelder
