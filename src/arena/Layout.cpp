/*
 * Decides where all pieces and bushes of an arena stand. The constructor does the whole work in a
 * fixed order, from what the description places exactly to what is strewn at random. Add and
 * AddBush record each result as solids, floors and bushes, and the later steps test their places
 * against these records. All steps draw from one random sequence that starts with the seed, so an
 * additional draw anywhere changes what follows it.
 */
#include "arena/Layout.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "engine/Template.h"
#include "engine/physics/Collider.h"
#include "match/BiomeObjects.h"

namespace Skelder {

namespace {
constexpr float Passage = 2.2f;  // a little more than the width of a player
// The side of the squares in _near, which lists the solids by place so that a search needn't visit
// them all.
constexpr float SquareSize = 16;
constexpr int DeepestGroup = 8;

// Turns clockwise, like yaw.
Vec2 Turned(Vec2 v, float degrees) {
  // Turning (0, 1) by 90 degrees gives (1, 0), so a turn of 0 looks along y.
  float c = std::cos(degrees * DegToRad), s = std::sin(degrees * DegToRad);
  return {c * v.x + s * v.y, c * v.y - s * v.x};
}
float Reach(const Footprint& shape) {
  return shape.HalfSize().Length();
}
// Calls the function for a point on every `step` units of the line, with the line's direction there.
template <class F>
void AlongLine(const std::vector<Vec2>& line, float step, F&& call) {
  // The distance to the next point carries over from one segment to the next, so corners don't
  // disturb the spacing. With a step of 4 and segments of 10, the points are at 0, 4 and 8, then
  // at 2, 6 and 10. The step must be positive, or the loop doesn't end.
  float since = 0;
  for (size_t i = 1; i < line.size(); i++) {
    Vec2 way = line[i] - line[i - 1];
    for (; since <= way.Length(); since += step) call(line[i - 1] + way.Normalized() * since, way);
    since -= way.Length();
  }
}
}  // namespace

bool PlacedBush::Covers(Vec2 place, float margin) const {
  // The circle around the whole bush rules out most places cheaply before each clump is measured.
  // It relies on At and Reach, which AddBush sets.
  return Distance(At, place) <= Reach + margin &&
         std::any_of(Clumps.begin(), Clumps.end(),
                     [&](const Footprint& clump) { return clump.DistanceTo(place) <= margin; });
}

// Measures a piece by creating its object once, and keeps the result for later calls. Triggers
// give the space inside and other colliders give the obstacles. The object is destroyed as soon as
// it is measured.
const PieceShape& PieceShapes::Get(const std::string& piece) {
  auto [entry, isNew] = _shapes.try_emplace(piece);
  PieceShape& shape = entry->second;
  if (!isNew) return shape;
  SceneObject& object = _templates.Create("arena/" + piece);
  object.EachInChildren<Collider>([&](Collider& collider) {
    (collider.IsTrigger() ? shape.Inside : shape.Solid).push_back(collider.GetFootprint());
  });
  if (auto* floor = object.GetInChildren<BiomeInjector>()) shape.Floor = floor->Biome;
  object.GetWorld().Destroy(&object);
  object.GetWorld().Reap();
  return shape;
}

// The order matters. Sites and parts are placed without tests, and the rest makes way for them.
// Thickets come before the strewn pieces, because Fits keeps these out of bushes. The strewn
// bushes come last, as they must avoid solids, floors and thickets.
Layout::Layout(const ArenaFile& file, const ArenaKit& kit, const Ground& ground, PieceShapes& shapes)
    : _file(file), _kit(kit), _ground(ground), _shapes(shapes), _random(file.Seed) {
  for (const ArenaSite& site : file.Sites)
    if (!site.Group.empty()) Place(site.Group, site.At, site.Turn, 1, false);
  for (const ArenaPart& part : file.Parts) Add(Spread(part, {}));
  PlaceRidges();
  PlaceBridges();
  PlantThickets();
  StrewPieces();
  StrewBushes();
}

// Resolves a part into single pieces with their final places. A name that isn't a group in the kit
// is a piece; the members of a group are spread in turn, with the group's own place, turn and
// scale as their parent.
std::vector<PlacedPiece> Layout::Spread(const ArenaPart& part, const PlacedPiece& under, int depth) const {
  // A group that contains itself would otherwise recurse without end.
  if (depth > DeepestGroup)
    throw ContentError("arena/Kit.json: the group " + part.Piece + " contains itself");
  std::vector<PlacedPiece> pieces;
  for (int i = 0; i < part.Count; i++) {
    Vec2 at = part.At + part.Step * static_cast<float>(i);
    float turn = part.Turn;
    // A ring replaces the row made by Step. With a count of 4 and a ring of 10, the pieces stand
    // at (0, 10), (10, 0), (0, -10) and (-10, 0), each turned by its own angle.
    if (part.Ring > 0) {
      turn += 360 * static_cast<float>(i) / static_cast<float>(part.Count);
      at = part.At + Turned({0, part.Ring}, turn);
    }
    // The parent's scale applies to the offset as well as to the size. Under a parent at (100, 0)
    // with turn 90 and scale 2, an offset of (0, 3) ends at (106, 0).
    PlacedPiece placed{part.Piece, under.At + Turned(at, under.Turn) * under.Scale, under.Turn + turn,
                       under.Scale * part.Scale};
    auto group = _kit.Groups.find(part.Piece);
    if (group == _kit.Groups.end()) {
      pieces.push_back(placed);
      continue;
    }
    for (const ArenaPart& member : group->second) {
      auto more = Spread(member, placed, depth + 1);
      pieces.insert(pieces.end(), more.begin(), more.end());
    }
  }
  return pieces;
}

// Visits the solids listed in the squares that the box around the place touches. A solid in
// several squares is passed several times, and some are further away than `reach`, so the function
// must measure for itself and tolerate repeats.
template <class F>
void Layout::ForEachNear(Vec2 place, float reach, F&& call) const {
  auto square = [](float value) { return RoundDown(value / SquareSize); };
  for (int y = square(place.y - reach); y <= square(place.y + reach); y++)
    for (int x = square(place.x - reach); x <= square(place.x + reach); x++)
      if (auto found = _near.find({x, y}); found != _near.end())
        for (size_t solid : found->second) call(_solids[solid]);
}

float Layout::ToSolid(Vec2 place, float most) const {
  // The result is at most `most`, which then means that nothing is nearer. Comparing it with a
  // larger limit would tell nothing.
  float nearest = most;
  ForEachNear(place, most,
              [&](const Footprint& solid) { nearest = std::min(nearest, solid.DistanceTo(place)); });
  return nearest;
}

// Callers pass the radius of their own shape as the margin, which makes this a test of circle
// against circle.
bool Layout::IsOnSite(Vec2 place, float margin) const {
  constexpr float aroundPart = 2;
  return std::any_of(
             _file.Sites.begin(), _file.Sites.end(),
             [&](const ArenaSite& site) { return Distance(site.At, place) < site.Radius + margin; }) ||
         std::any_of(_file.Parts.begin(), _file.Parts.end(),
                     [&](const ArenaPart& part) { return Distance(part.At, place) < aroundPart + margin; });
}

bool Layout::IsInHouse(Vec2 place, float margin) const {
  return std::any_of(_floors.begin(), _floors.end(),
                     [&](const auto& floor) { return floor.second.DistanceTo(place) <= margin; });
}

// Tests all pieces of a group before any is added, so they are compared with what stands already
// but not with each other. Members of a group may therefore touch.
bool Layout::Fits(const std::vector<PlacedPiece>& pieces) {
  for (const PlacedPiece& piece : pieces) {
    const PieceShape& shape = _shapes.Get(piece.Piece);
    for (const auto* footprints : {&shape.Solid, &shape.Inside})
      for (const Footprint& footprint : *footprints) {
        Footprint placed = footprint.Placed(piece.At, piece.Turn, piece.Scale);
        // The site test takes the footprint as a circle, which is stricter than its outline.
        float reach = Reach(placed);
        if (IsOnSite(placed.Middle(), reach)) return false;
        for (Vec2 corner : placed.Outline(8))
          if (_ground.ToSea(corner) < 3 || _ground.ToPath(corner) < 0.4f || _ground.ToWater(corner) < 0.5f ||
              IsPlanted(corner, 1) || IsInHouse(corner, 0))
            return false;
        bool isFree = true;
        // Either the gap to each other solid is wide enough for a player, or the piece is refused.
        // The search reaches further by the same width, or it could miss a solid that is too near.
        ForEachNear(placed.Middle(), reach + Passage, [&](const Footprint& other) {
          isFree = isFree && placed.ContactWith(other).Gap >= Passage;
        });
        if (!isFree) return false;
      }
  }
  return true;
}

// Records the pieces for the later tests without testing anything itself.
void Layout::Add(const std::vector<PlacedPiece>& pieces) {
  for (const PlacedPiece& piece : pieces) {
    _pieces.push_back(piece);
    const PieceShape& shape = _shapes.Get(piece.Piece);
    for (const Footprint& footprint : shape.Solid) {
      Footprint placed = footprint.Placed(piece.At, piece.Turn, piece.Scale);
      Vec2 middle = placed.Middle(), half = placed.HalfSize();
      // Lists the solid in each square that its box touches: from 12 to 18 it belongs to squares 0
      // and 1. The index is the size before the solid is appended, so push_back must stay after
      // these loops.
      for (int y = RoundDown((middle.y - half.y) / SquareSize);
           y <= RoundDown((middle.y + half.y) / SquareSize); y++)
        for (int x = RoundDown((middle.x - half.x) / SquareSize);
             x <= RoundDown((middle.x + half.x) / SquareSize); x++)
          _near[{x, y}].push_back(_solids.size());
      _solids.push_back(placed);
    }
    // Without a biome for its floor, the space inside a piece doesn't count as a house.
    if (shape.Floor == BiomeType::None) continue;
    for (const Footprint& inside : shape.Inside)
      _floors.push_back({shape.Floor, inside.Placed(piece.At, piece.Turn, piece.Scale)});
  }
}

bool Layout::Place(const std::string& piece, Vec2 at, float turn, float scale, bool ifItFits) {
  // Wraps the name in a part at the origin of a parent that carries the place, turn and scale, so
  // single pieces and groups take the same way. A group is added whole or not at all.
  auto pieces = Spread({.Piece = piece}, {"", at, turn, scale});
  if (ifItFits && !Fits(pieces)) return false;
  Add(pieces);
  return true;
}

void Layout::PlaceRidges() {
  for (const ArenaRidge& ridge : _file.Ridges)
    AlongLine(SmoothLine(ridge.Line), ridge.Step, [&](Vec2 at, Vec2) {
      at += {_random.Range(-0.5f, 0.5f), _random.Range(-0.5f, 0.5f)};
      // All random values are drawn before the test, so a piece that is left out doesn't change
      // those after it on the ridges.
      float scale = _random.Range(ridge.Scale.x, ridge.Scale.y);
      PlacedPiece piece{ridge.Piece, at, _random.Range(0.f, 360.f), scale};
      // Leave a gap for each path, just wide enough, because players like to hold such places.
      bool isFree = true;
      // Distances to other solids aren't tested, so neighbours on a ridge can close up into a
      // wall. Pieces may stand up to 4 units out in the sea, which lets a ridge continue past the
      // shore.
      for (const Footprint& footprint : _shapes.Get(ridge.Piece).Solid)
        for (Vec2 corner : footprint.Placed(at, piece.Turn, scale).Outline(8))
          isFree = isFree && _ground.ToPath(corner) > 0.3f && _ground.ToWater(corner) > 0.5f &&
                   _ground.ToSea(corner) > -4 && !IsOnSite(corner, 2);
      if (isFree) Add({piece});
    });
}

// Puts boards wherever a path crosses water.
void Layout::PlaceBridges() {
  constexpr float step = 0.95f, lengthOfPlank = 5;
  for (size_t path = 0; path < _file.Paths.size(); path++)
    AlongLine(_ground.PathLines()[path], step, [&](Vec2 at, Vec2 way) {
      // Boards begin a little before the water, so that they rest on the bank. The angle is
      // atan2(x, y) because turns are clockwise from y. The scale fits the plank to the path: a
      // width of 4 gives 0.8.
      if (_ground.ToWater(at) < 0.6f && !_ground.IsIce(at))
        Add({{"Plank", at, std::atan2(way.x, way.y) * RadToDeg + _random.Range(-2.f, 2.f),
              _file.Paths[path].Width / lengthOfPlank}});
    });
}

void Layout::PlantThickets() {
  constexpr float radius = 2, apart = 2.6f;
  for (const ArenaThicket& thicket : _file.Thickets) {
    PlacedBush bush{.Type = thicket.Bush};
    // A width of 10 gives 3 rows, at -2.6, 0 and 2.6 from the line. A thicket narrower than a
    // clump still gets one row. As the rows are closer than two radii, the clumps overlap.
    int rows = std::max(1, RoundHalfEven((thicket.Width - 2 * radius) / apart) + 1);
    AlongLine(thicket.Line, apart, [&](Vec2 middle, Vec2 way) {
      for (int row = 0; row < rows; row++) {
        float aside = apart * (static_cast<float>(row) - static_cast<float>(rows - 1) / 2);
        Vec2 at = middle + Turned(way.Normalized(), 90) * aside +
                  Vec2{_random.Range(-0.2f, 0.2f), _random.Range(-0.2f, 0.2f)};
        // A clump may hang over a path or water by half its radius. The last condition drops
        // clumps that nearly coincide, as happens on the inner side of a bend.
        bool isFree =
            _ground.ToPath(at) > radius / 2 && _ground.ToWater(at) > radius / 2 && ToSolid(at) > 0.3f &&
            std::none_of(bush.Clumps.begin(), bush.Clumps.end(),
                         [&](const Footprint& clump) { return Distance(clump.Corners[0], at) < apart / 2; });
        if (isFree) bush.Clumps.push_back(Footprint::Circle(at, radius));
      }
    });
    // The whole thicket is a single bush with one Id. AddBush reads the first clump, so an empty
    // bush must not get there.
    if (!bush.Clumps.empty()) AddBush(std::move(bush), thicket.Look);
  }
}

void Layout::AddBush(PlacedBush bush, const std::string& look) {
  // The biome map has room for 255 bushes of each kind.
  auto same = std::count_if(_bushes.begin(), _bushes.end(),
                            [&](const PlacedBush& other) { return other.Type == bush.Type; });
  if (same >= 255)
    throw ContentError("more than 255 bushes of the kind " + std::string(NameOf(bush.Type)) +
                       ": raise BushEvery of the regions that have it");
  // Ids count from 1 for each kind, so the last possible bush gets 255, which still fits into a
  // byte.
  bush.Id = static_cast<uint8_t>(same + 1);
  bush.Look = look.empty() ? std::string(NameOf(bush.Type)) : look;
  // The first corner of a circle is its middle. Reach then grows until the circle around At
  // contains all clumps, as Covers requires.
  bush.At = bush.Clumps[0].Corners[0];
  for (const Footprint& clump : bush.Clumps)
    bush.Reach = std::max(bush.Reach, Distance(bush.At, clump.Corners[0]) + clump.Radius);
  _bushes.push_back(std::move(bush));
}

bool Layout::IsPlanted(Vec2 place, float margin) const {
  return std::any_of(_bushes.begin(), _bushes.end(),
                     [&](const PlacedBush& bush) { return bush.Covers(place, margin); });
}

// A piece of open ground about thirty units wide, which players must cross or can watch from its edge.
bool Layout::IsClearing(Vec2 place) const {
  // The noise lies between -1 and 1, so a higher value of Clearings leaves fewer clearings.
  return Noise(place, 32, _file.Seed + 20) > _file.Clearings;
}

void Layout::StrewPieces() {
  for (size_t region = 0; region < _file.Regions.size(); region++)
    for (const ArenaScatter& scatter : _file.Regions[region].Scatter) {
      // One random try in each square of a grid distributes things evenly, but without a visible pattern.
      float size = std::sqrt(scatter.Every);
      int half = RoundUp(GroundField::Edge / size);
      for (int y = -half; y < half; y++)
        for (int x = -half; x < half; x++) {
          constexpr int tries = 5;
          for (int i = 0; i < tries; i++) {
            Vec2 at{(static_cast<float>(x) + _random.Value()) * size,
                    (static_cast<float>(y) + _random.Value()) * size};
            // A place in the sea or another region costs one try, but a clearing ends the search
            // in this square. Otherwise the further tries would crowd pieces around the edges of
            // clearings.
            if (_ground.ToSea(at) < 0 || _ground.RegionAt(at) != static_cast<int>(region)) continue;
            if (IsClearing(at)) break;
            float turn =
                scatter.Turned ? _random.Range(0.f, 360.f) : 90.f * static_cast<float>(_random.Range(0, 4));
            // The first piece that fits ends the tries, so each square gets at most one piece from
            // this scatter.
            if (Place(scatter.Piece, at, turn, _random.Range(scatter.Scale.x, scatter.Scale.y), true)) break;
          }
        }
    }
}

void Layout::StrewBushes() {
  for (size_t region = 0; region < _file.Regions.size(); region++) {
    const ArenaRegion& ground = _file.Regions[region];
    float size = std::sqrt(ground.BushEvery);
    int half = RoundUp(GroundField::Edge / size);
    for (int y = -half; y < half; y++)
      for (int x = -half; x < half; x++) {
        constexpr float margin = 1.5f;
        // Tests a clump as a circle. Bushes stay at least 1.5 units apart, but the clumps of one
        // bush may overlap, since IsPlanted doesn't know them before AddBush.
        auto isGood = [&](Vec2 at, float radius) {
          return _ground.ToSea(at) > radius + 2 && _ground.RegionAt(at) == static_cast<int>(region) &&
                 _ground.ToPath(at) > radius && _ground.ToWater(at) > radius + margin &&
                 !IsOnSite(at, radius) && !IsInHouse(at, radius) && ToSolid(at) > 0.3f &&
                 !IsPlanted(at, radius + margin);
        };
        PlacedBush bush{.Type = ground.Bush};
        Vec2 at{(static_cast<float>(x) + _random.Value()) * size,
                (static_cast<float>(y) + _random.Value()) * size};
        int clumps = _random.Range(2, 7);
        float way = _random.Range(0.f, 360.f);
        for (int i = 0; i < clumps; i++) {
          float radius = _random.Range(1.4f, 2.3f);
          // A clump in a bad place is left out while the chain goes on, so the number of random
          // draws doesn't depend on the ground.
          if (isGood(at, radius)) bush.Clumps.push_back(Footprint::Circle(at, radius));
          way += _random.Range(-70.f, 70.f);
          // The next middle is 1.1 radii further, at most 2.53 units, which is less than the sum
          // of any two radii here. Successive clumps therefore overlap, while the direction
          // wanders by up to 70 degrees.
          at += Turned({0, radius * 1.1f}, way);
        }
        // A single clump left over is dropped as too small for a bush.
        if (bush.Clumps.size() > 1) AddBush(std::move(bush), ground.BushLook);
      }
  }
}

}  // namespace Skelder
