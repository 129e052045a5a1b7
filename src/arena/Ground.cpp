/*
 * Turns the description of an arena into five grids of values that can be looked up at any place.
 * The constructor smooths the lines of the waters and paths first, since it then measures each
 * cell's distance to them, and it also stores the nearest water and the region as numbers. Later
 * queries read these grids, interpolated for distances and from a single cell for indices. Shore
 * is the exception: it evaluates the formula for the sea directly.
 */
#include "arena/Ground.h"

#include <algorithm>
#include <limits>

#include "engine/Numbers.h"

namespace Skelder {

namespace {
// The distance when there is no path or water. It exceeds the diagonal of the field, about 724.
constexpr float Far = 1000;

float DistanceToSegment(Vec2 a, Vec2 b, Vec2 point) {
  Vec2 way = b - a;
  float length = way.SqrLength();
  // The projection is clamped to the segment, so beyond an end the distance is to that end. Two
  // equal points would divide by zero, hence the test of the length.
  return Distance(point, length > 0 ? a + way * Clamp01(Dot(point - a, way) / length) : a);
}
float DistanceToLine(const std::vector<Vec2>& line, Vec2 point) {
  float nearest = line.empty() ? Far : Distance(line[0], point);
  for (size_t i = 1; i < line.size(); i++)
    nearest = std::min(nearest, DistanceToSegment(line[i - 1], line[i], point));
  return nearest;
}

float Hash(int x, int y, uint32_t seed) {
  uint32_t h =
      seed * 0x9E3779B9u ^ static_cast<uint32_t>(x) * 0x85EBCA6Bu ^ static_cast<uint32_t>(y) * 0xC2B2AE35u;
  // Unsigned numbers wrap on overflow, so negative coordinates are fine too. The lowest 24 bits
  // are scaled to 0 to 2 and then shifted to -1 to 1.
  h = (h ^ (h >> 15)) * 0x2C1B3C6Du;
  h = (h ^ (h >> 12)) * 0x297A2D39u;
  return static_cast<float>((h ^ (h >> 15)) & 0xFFFFFF) / 0x7FFFFF - 1;
}
}  // namespace

float Noise(Vec2 place, float size, uint32_t seed) {
  Vec2 at = place / size;
  int x = RoundDown(at.x), y = RoundDown(at.y);
  // The slope of this curve is 0 at both ends, so no creases show where the squares of the noise
  // meet. For size 9, x = 12 lies a third into its square, and u becomes 0.26.
  auto ease = [](float t) { return t * t * (3 - 2 * t); };
  float u = ease(at.x - static_cast<float>(x)), v = ease(at.y - static_cast<float>(y));
  return Lerp(Lerp(Hash(x, y, seed), Hash(x + 1, y, seed), u),
              Lerp(Hash(x, y + 1, seed), Hash(x + 1, y + 1, seed), u), v);
}

std::vector<Vec2> SmoothLine(const std::vector<Vec2>& points) {
  if (points.size() < 3) return points;
  constexpr int pieces = 8;
  std::vector<Vec2> line;
  // Repeats the first or last point where a neighbour is missing. The index is signed because i -
  // 1 would wrap at 0.
  auto at = [&](size_t i, int offset) {
    auto index = static_cast<ptrdiff_t>(i) + offset;
    return points[static_cast<size_t>(
        std::clamp<ptrdiff_t>(index, 0, static_cast<ptrdiff_t>(points.size()) - 1))];
  };
  for (size_t i = 0; i + 1 < points.size(); i++)
    for (int k = 0; k < pieces; k++) {
      float t = static_cast<float>(k) / pieces;
      Vec2 a = at(i, -1), b = at(i, 0), c = at(i, 1), d = at(i, 2);
      // A Catmull-Rom curve: t = 0 gives exactly b, so the line passes through the given points.
      // As t never reaches 1, the last point is added after the loop; 3 points become 17.
      line.push_back((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                      (b * 3 - a - c * 3 + d) * (t * t * t)) *
                     0.5f);
    }
  line.push_back(points.back());
  return line;
}

float GroundField::At(Vec2 place) const {
  // Values belong to the middles of cells, hence the 0.5: x = 0 becomes 255.5, halfway between
  // cells 255 and 256. The upper limit keeps x0 + 1 within the grid, and places outside get the
  // values of the border.
  float x = std::clamp(place.x + Edge - 0.5f, 0.f, Side - 1.001f);
  float y = std::clamp(place.y + Edge - 0.5f, 0.f, Side - 1.001f);
  int x0 = RoundDown(x), y0 = RoundDown(y);
  auto value = [&](int dx, int dy) { return _values[static_cast<size_t>((y0 + dy) * Side + x0 + dx)]; };
  float u = x - static_cast<float>(x0), v = y - static_cast<float>(y0);
  return Lerp(Lerp(value(0, 0), value(1, 0), u), Lerp(value(0, 1), value(1, 1), u), v);
}

Ground::Ground(const ArenaFile& file) : _file(file) {
  for (const ArenaWater& water : file.Waters) _waterLines.push_back(SmoothLine(water.Line));
  for (const ArenaPath& path : file.Paths) _pathLines.push_back(SmoothLine(path.Line));
  for (int y = 0; y < GroundField::Side; y++)
    for (int x = 0; x < GroundField::Side; x++) {
      Vec2 place = GroundField::PlaceOf(x, y);
      _sea.Cell(x, y) = SeaAt(place);

      float path = Far;
      for (size_t i = 0; i < _pathLines.size(); i++)
        path = std::min(path, DistanceToLine(_pathLines[i], place) - file.Paths[i].Width / 2);
      // The square of a site counts as path: a circle with the radius Square.
      for (const ArenaSite& site : file.Sites)
        if (site.Square > 0) path = std::min(path, Distance(site.At, place) - site.Square);
      _path.Cell(x, y) = path;

      float water = Far;
      int nearest = -1;
      // Makes the banks uneven by up to 1.5 units. It is the same for all waters at this place, so
      // adding it after the search doesn't change which one is nearest.
      float uneven = 1.5f * Noise(place, 9, file.Seed + 1);
      for (size_t i = 0; i < _waterLines.size(); i++) {
        float edge = DistanceToLine(_waterLines[i], place) - file.Waters[i].Width / 2;
        if (edge >= water) continue;
        water = edge;
        nearest = static_cast<int>(i);
      }
      _water.Cell(x, y) = water + uneven;
      _nearestWater.Cell(x, y) = static_cast<float>(nearest);

      float closest = std::numeric_limits<float>::max();
      // Moving the place before measuring bends the borders between regions, with large waves and
      // small ones.
      Vec2 shifted = place + Vec2{Noise(place, 45, file.Seed + 2), Noise(place, 45, file.Seed + 3)} * 22 +
                     Vec2{Noise(place, 12, file.Seed + 4), Noise(place, 12, file.Seed + 5)} * 6;
      for (size_t i = 0; i < file.Regions.size(); i++) {
        // A larger Reach pushes the border away: with regions 100 apart and reaches of 10 and 30,
        // it lies 40 from the first.
        float away = Distance(shifted, file.Regions[i].At) - file.Regions[i].Reach;
        if (away >= closest) continue;
        closest = away;
        _region.Cell(x, y) = static_cast<float>(i);
      }
    }
}

float Ground::SeaAt(Vec2 place) const {
  // The shape is between a square and a circle, and has bays.
  float x = std::abs(place.x), y = std::abs(place.y);
  // For (100, 0) this is 100 and for (100, 100) about 119, so the land extends further along the
  // diagonals than a circle would.
  float reach = std::pow(std::pow(x, 4.f) + std::pow(y, 4.f), 0.25f);
  return _file.Coast - reach + 4 * Noise(place, 35, _file.Seed + 6) + 1.5f * Noise(place, 9, _file.Seed + 7);
}

// Returns the value of the nearest cell, for values that can't be interpolated.
static int Whole(const GroundField& field, Vec2 place) {
  // At returns the cell's own value at its middle. Elsewhere it would mix indices, and between
  // waters 1 and 3 it could answer 2.
  Vec2 middle{std::floor(place.x) + 0.5f, std::floor(place.y) + 0.5f};
  return RoundHalfEven(field.At(middle));
}
int Ground::NearestWater(Vec2 place) const {
  return Whole(_nearestWater, place);
}
bool Ground::IsIce(Vec2 place) const {
  int water = NearestWater(place);
  // Looks at the kind of the nearest water however far away it is, so callers also check ToWater.
  return water >= 0 && _file.Waters[static_cast<size_t>(water)].Kind == BiomeType::Ice;
}
int Ground::RegionAt(Vec2 place) const {
  return Whole(_region, place);
}

std::vector<Vec2> Ground::Shore() const {
  constexpr int corners = 160;
  std::vector<Vec2> shore;
  for (int i = 0; i < corners; i++) {
    float angle = 2 * Pi * static_cast<float>(i) / corners;
    Vec2 out{std::cos(angle), std::sin(angle)};
    float inside = 0, outside = GroundField::Edge * 1.4f;
    // Halves the range 20 times, from 358 units to less than a thousandth. This needs land at the
    // origin and sea at the far end.
    for (int k = 0; k < 20; k++) {
      float middle = (inside + outside) / 2;
      (SeaAt(out * middle) > 0 ? inside : outside) = middle;
    }
    shore.push_back(out * inside);
  }
  return shore;
}

}  // namespace Skelder
