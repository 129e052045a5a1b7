#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/BiomeMap.h"
#include "engine/Fields.h"
#include "engine/Math.h"

// An arena as a person writes it, in content/arena/. The rest is worked out from it and its seed. Places
// are points of the ground plane, [x, y] with y to the north; the arena lies around [0, 0] and ends 200 from
// it.
namespace Skelder {

// One thing that stands somewhere: an object template of content/objects/arena/, or a group of this file.
struct ArenaPart {
  std::string Piece;
  Vec2 At;
  float Turn = 0;  // degrees, clockwise from north
  float Scale = 1;
  // More of the same: each so far from the last, or in a circle of this radius around At, facing out.
  int Count = 1;
  Vec2 Step;
  float Ring = 0;
  static constexpr auto Fields = FieldList(Field("Piece", &ArenaPart::Piece), Field("At", &ArenaPart::At),
                                           Field("Turn", &ArenaPart::Turn), Field("Scale", &ArenaPart::Scale),
                                           Field("Count", &ArenaPart::Count), Field("Step", &ArenaPart::Step),
                                           Field("Ring", &ArenaPart::Ring));
};

// Pieces or groups strewn evenly over a region, as far as they fit.
struct ArenaScatter {
  std::string Piece;
  float Every = 100;  // square units for each
  Vec2 Scale{1, 1};   // from the smallest to the largest
  bool Turned = true;
  static constexpr auto Fields =
      FieldList(Field("Piece", &ArenaScatter::Piece), Field("Every", &ArenaScatter::Every),
                Field("Scale", &ArenaScatter::Scale), Field("Turned", &ArenaScatter::Turned));
};

// Ground of one kind: every place belongs to the region whose middle is nearest, less its Reach.
struct ArenaRegion {
  std::string Name;
  Vec2 At;
  float Reach = 0;
  BiomeType Ground = BiomeType::GrassDefault;
  Color GroundColor, PathColor;  // on the map
  BiomeType Bush = BiomeType::BushDefault;
  std::string BushLook;  // what its clumps are made of, when that isn't the look of their kind
  float BushEvery = 400;
  std::vector<ArenaScatter> Scatter;
  int Weapons = 12;  // on the ground when a match starts
  static constexpr auto Fields = FieldList(
      Field("Name", &ArenaRegion::Name), Field("At", &ArenaRegion::At), Field("Reach", &ArenaRegion::Reach),
      Field("Ground", &ArenaRegion::Ground), Field("GroundColor", &ArenaRegion::GroundColor),
      Field("PathColor", &ArenaRegion::PathColor), Field("Bush", &ArenaRegion::Bush),
      Field("BushLook", &ArenaRegion::BushLook), Field("BushEvery", &ArenaRegion::BushEvery),
      Field("Scatter", &ArenaRegion::Scatter), Field("Weapons", &ArenaRegion::Weapons));
};

// A lake, pond or river, or ice: along a line, or round about a single point.
struct ArenaWater {
  std::string Name;
  BiomeType Kind = BiomeType::Water;
  std::vector<Vec2> Line;
  float Width = 10;
  static constexpr auto Fields =
      FieldList(Field("Name", &ArenaWater::Name), Field("Kind", &ArenaWater::Kind),
                Field("Line", &ArenaWater::Line), Field("Width", &ArenaWater::Width));
};

// One place to hide in, planted on purpose: a hedge, reeds, a field. Paths and solid things stay free of it.
struct ArenaThicket {
  BiomeType Bush = BiomeType::BushDefault;
  std::string Look;
  std::vector<Vec2> Line;
  float Width = 3;
  static constexpr auto Fields =
      FieldList(Field("Bush", &ArenaThicket::Bush), Field("Look", &ArenaThicket::Look),
                Field("Line", &ArenaThicket::Line), Field("Width", &ArenaThicket::Width));
};

// Kept free of everything; where it meets water there is a bridge, where it meets a ridge a gap.
struct ArenaPath {
  std::vector<Vec2> Line;
  float Width = 5;
  static constexpr auto Fields =
      FieldList(Field("Line", &ArenaPath::Line), Field("Width", &ArenaPath::Width));
};

// A wall of pieces side by side.
struct ArenaRidge {
  std::string Piece;
  std::vector<Vec2> Line;
  float Step = 3;
  Vec2 Scale{0.9f, 1.2f};
  static constexpr auto Fields =
      FieldList(Field("Piece", &ArenaRidge::Piece), Field("Line", &ArenaRidge::Line),
                Field("Step", &ArenaRidge::Step), Field("Scale", &ArenaRidge::Scale));
};

// A place to remember. What is strewn keeps off it.
struct ArenaSite {
  std::string Name;
  std::string Group;  // what stands there
  Vec2 At;
  float Turn = 0;
  float Radius = 15;
  float Square = 0;  // the radius of trodden ground in its middle
  int Guards = 0;
  int Weapons = 0;  // better ones than elsewhere
  static constexpr auto Fields =
      FieldList(Field("Name", &ArenaSite::Name), Field("Group", &ArenaSite::Group),
                Field("At", &ArenaSite::At), Field("Turn", &ArenaSite::Turn),
                Field("Radius", &ArenaSite::Radius), Field("Square", &ArenaSite::Square),
                Field("Guards", &ArenaSite::Guards), Field("Weapons", &ArenaSite::Weapons));
};

// How a piece looks on the map: a disc of this size, or its own outline for 0.
struct ArenaMapLook {
  Skelder::Color Color;
  float Crown = 0;
  static constexpr auto Fields =
      FieldList(Field("Color", &ArenaMapLook::Color), Field("Crown", &ArenaMapLook::Crown));
};

struct ArenaFile {
  uint32_t Seed = 1;
  float Coast = 190;        // from the middle to the shore
  float Clearings = 0.35f;  // fewer for more, from -1 to 1: where nothing is strewn
  std::vector<ArenaRegion> Regions;
  std::vector<ArenaWater> Waters;
  std::vector<ArenaPath> Paths;
  std::vector<ArenaRidge> Ridges;
  std::vector<ArenaSite> Sites;
  std::vector<ArenaThicket> Thickets;
  std::vector<ArenaPart> Parts;  // single things, where they are wanted; what is strewn keeps off them
  // How many of each marker set the arena has, and the object template that it becomes
  std::map<std::string, int> Markers;
  // Those of them that are wanted somewhere; not for sets whose places follow from the sites
  std::map<std::string, std::vector<Vec2>> Places;
  static constexpr auto Fields =
      FieldList(Field("Seed", &ArenaFile::Seed), Field("Coast", &ArenaFile::Coast),
                Field("Clearings", &ArenaFile::Clearings), Field("Regions", &ArenaFile::Regions),
                Field("Waters", &ArenaFile::Waters), Field("Paths", &ArenaFile::Paths),
                Field("Ridges", &ArenaFile::Ridges), Field("Sites", &ArenaFile::Sites),
                Field("Thickets", &ArenaFile::Thickets), Field("Parts", &ArenaFile::Parts),
                Field("Markers", &ArenaFile::Markers), Field("Places", &ArenaFile::Places));
};

// "content/arena/Kit.json": what all arenas share.
struct ArenaKit {
  std::map<std::string, std::vector<ArenaPart>> Groups;
  std::map<std::string, ArenaMapLook> Map;
  static constexpr auto Fields = FieldList(Field("Groups", &ArenaKit::Groups), Field("Map", &ArenaKit::Map));
};

}  // namespace Skelder
