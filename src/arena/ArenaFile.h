#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/BiomeMap.h"
#include "engine/Fields.h"
#include "engine/Math.h"
#include "skills/drops/SkillsInitialDropsConfig.h"

// The description of an arena in content/arena/, as a person writes it. Everything else is calculated from
// this description and its seed. Positions are points [x, y] on the ground plane, with y to the north. The
// arena lies around [0, 0] and ends 200 units away from it.
namespace Skelder {

// A single thing: an object template from content/objects/arena/, or a group from this file.
struct ArenaPart {
  std::string Piece;
  Vec2 At;
  float Turn = 0;  // in degrees, clockwise from north
  float Scale = 1;
  // Several of the same: either each at this distance from the one before, or in a circle of this radius
  // around At, facing outwards.
  int Count = 1;
  Vec2 Step;
  float Ring = 0;
  static constexpr auto Fields = FieldList(Field("Piece", &ArenaPart::Piece), Field("At", &ArenaPart::At),
                                           Field("Turn", &ArenaPart::Turn), Field("Scale", &ArenaPart::Scale),
                                           Field("Count", &ArenaPart::Count), Field("Step", &ArenaPart::Step),
                                           Field("Ring", &ArenaPart::Ring));
};

// Distributes pieces or groups evenly over a region, as far as there is room.
struct ArenaScatter {
  std::string Piece;
  float Every = 100;  // how many square units there are for each one
  Vec2 Scale{1, 1};   // the smallest and the largest size
  bool Turned = true;
  static constexpr auto Fields =
      FieldList(Field("Piece", &ArenaScatter::Piece), Field("Every", &ArenaScatter::Every),
                Field("Scale", &ArenaScatter::Scale), Field("Turned", &ArenaScatter::Turned));
};

// Which weapons lie somewhere when a match starts. The weights replace those of the whole arena, or are added
// to them. A rarity or category with a quantity appears so many times in any case.
struct ArenaDrops {
  RarityIntDictionary RaritiesDistribution, RaritiesForceQuantity;
  SkillCategoryIntDictionary WeaponsDistribution, WeaponsForceQuantity;
  static constexpr auto Fields = FieldList(Field("RaritiesDistribution", &ArenaDrops::RaritiesDistribution),
                                           Field("RaritiesForceQuantity", &ArenaDrops::RaritiesForceQuantity),
                                           Field("WeaponsDistribution", &ArenaDrops::WeaponsDistribution),
                                           Field("WeaponsForceQuantity", &ArenaDrops::WeaponsForceQuantity));
};

// What the match's unique item can be if it lies at this place. Its game mode decides where nothing is said.
struct ArenaUniqueDrop {
  std::vector<SkillDropTickets> IncludeDrop;  // if not empty, only these categories are possible
  std::vector<SkillDropTickets> ExcludeDrop;
  RarityIntDictionary RaritiesDistribution{{SkillRarity::Unique, 1}};
  static constexpr auto Fields =
      FieldList(Field("IncludeDrop", &ArenaUniqueDrop::IncludeDrop),
                Field("ExcludeDrop", &ArenaUniqueDrop::ExcludeDrop),
                Field("RaritiesDistribution", &ArenaUniqueDrop::RaritiesDistribution));
};

// An area with one kind of ground. Each place belongs to the region whose centre is nearest, after its Reach
// is subtracted.
struct ArenaRegion {
  std::string Name;
  Vec2 At;
  float Reach = 0;
  BiomeType Ground = BiomeType::GrassDefault;
  Color GroundColor, PathColor;  // colours on the map
  BiomeType Bush = BiomeType::BushDefault;
  std::string BushLook;  // the look of its bushes, if it differs from the usual one
  float BushEvery = 400;
  std::vector<ArenaScatter> Scatter;
  int Weapons = 12;  // the number on the ground when a match starts
  ArenaDrops Drops;
  static constexpr auto Fields =
      FieldList(Field("Name", &ArenaRegion::Name), Field("At", &ArenaRegion::At),
                Field("Reach", &ArenaRegion::Reach), Field("Ground", &ArenaRegion::Ground),
                Field("GroundColor", &ArenaRegion::GroundColor), Field("PathColor", &ArenaRegion::PathColor),
                Field("Bush", &ArenaRegion::Bush), Field("BushLook", &ArenaRegion::BushLook),
                Field("BushEvery", &ArenaRegion::BushEvery), Field("Scatter", &ArenaRegion::Scatter),
                Field("Weapons", &ArenaRegion::Weapons), Field("Drops", &ArenaRegion::Drops));
};

// Water or ice: along a line, or around a single point.
struct ArenaWater {
  std::string Name;
  BiomeType Kind = BiomeType::Water;
  std::vector<Vec2> Line;
  float Width = 10;
  static constexpr auto Fields =
      FieldList(Field("Name", &ArenaWater::Name), Field("Kind", &ArenaWater::Kind),
                Field("Line", &ArenaWater::Line), Field("Width", &ArenaWater::Width));
};

// A single hiding place, such as a hedge, reeds or a field. Paths and solid things keep away from it.
struct ArenaThicket {
  BiomeType Bush = BiomeType::BushDefault;
  std::string Look;
  std::vector<Vec2> Line;
  float Width = 3;
  static constexpr auto Fields =
      FieldList(Field("Bush", &ArenaThicket::Bush), Field("Look", &ArenaThicket::Look),
                Field("Line", &ArenaThicket::Line), Field("Width", &ArenaThicket::Width));
};

// Everything keeps away from paths. Where a path meets water there is a bridge, and where it meets a ridge
// there is a gap.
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

// A memorable place. Scattered things keep away from it.
struct ArenaSite {
  std::string Name;
  std::string Group;  // the group that stands there, if any
  Vec2 At;
  float Turn = 0;
  float Radius = 15;
  float Square = 0;  // the radius of the bare ground in its middle
  int Guards = 0;
  int Weapons = 0;
  ArenaDrops Drops{.RaritiesDistribution = {{SkillRarity::Uncommon, 10},  // better than elsewhere
                                            {SkillRarity::Rare, 40},
                                            {SkillRarity::Epic, 35},
                                            {SkillRarity::Legendary, 15}}};
  ArenaUniqueDrop UniqueDrop;
  static constexpr auto Fields =
      FieldList(Field("Name", &ArenaSite::Name), Field("Group", &ArenaSite::Group),
                Field("At", &ArenaSite::At), Field("Turn", &ArenaSite::Turn),
                Field("Radius", &ArenaSite::Radius), Field("Square", &ArenaSite::Square),
                Field("Guards", &ArenaSite::Guards), Field("Weapons", &ArenaSite::Weapons),
                Field("Drops", &ArenaSite::Drops), Field("UniqueDrop", &ArenaSite::UniqueDrop));
};

// How a piece looks on the map: a disc of this size, or its own outline if 0.
struct ArenaMapLook {
  Skelder::Color Color;
  float Crown = 0;
  static constexpr auto Fields =
      FieldList(Field("Color", &ArenaMapLook::Color), Field("Crown", &ArenaMapLook::Crown));
};

// A marker at a fixed place: [x, y], or { "At": [x, y], "Turn": 90 } if it looks into a direction.
struct ArenaPlace {
  Vec2 At;
  float Turn = 0;    // in degrees, clockwise from north
  float Radius = 4;  // for a place in which bots lay their traps
  void ReadFrom(const JsonValue& json);
};

struct ArenaFile {
  uint32_t Seed = 1;
  float Coast = 190;        // the distance from the centre to the shore
  float Clearings = 0.35f;  // from -1 to 1; the lower, the more clearings, in which nothing is scattered
  std::vector<ArenaRegion> Regions;
  std::vector<ArenaWater> Waters;
  std::vector<ArenaPath> Paths;
  std::vector<ArenaRidge> Ridges;
  std::vector<ArenaSite> Sites;
  std::vector<ArenaThicket> Thickets;
  std::vector<ArenaPart> Parts;  // single things at fixed places; scattered things keep away from them
  // How many markers of each set the arena has, and the object template that contains the set.
  std::map<std::string, int> Markers;
  // Markers at fixed places. Not for sets whose places depend on the sites.
  std::map<std::string, std::vector<ArenaPlace>> Places;
  // The weights of the weapons on the ground. Categories that aren't listed never lie there. So far the only
  // consumable is the trap.
  RarityIntDictionary RaritiesDistribution = UsualRarities;
  SkillCategoryIntDictionary WeaponsDistribution{{SkillCategory::Bomb, 4},   {SkillCategory::Bow, 4},
                                                 {SkillCategory::Spear, 4},  {SkillCategory::Gun, 4},
                                                 {SkillCategory::Potion, 3}, {SkillCategory::Consumable, 1}};
  static constexpr auto Fields =
      FieldList(Field("Seed", &ArenaFile::Seed), Field("Coast", &ArenaFile::Coast),
                Field("Clearings", &ArenaFile::Clearings), Field("Regions", &ArenaFile::Regions),
                Field("Waters", &ArenaFile::Waters), Field("Paths", &ArenaFile::Paths),
                Field("Ridges", &ArenaFile::Ridges), Field("Sites", &ArenaFile::Sites),
                Field("Thickets", &ArenaFile::Thickets), Field("Parts", &ArenaFile::Parts),
                Field("Markers", &ArenaFile::Markers), Field("Places", &ArenaFile::Places),
                Field("RaritiesDistribution", &ArenaFile::RaritiesDistribution),
                Field("WeaponsDistribution", &ArenaFile::WeaponsDistribution));
};

// What all arenas have in common, in "content/arena/Kit.json".
struct ArenaKit {
  std::map<std::string, std::vector<ArenaPart>> Groups;
  std::map<std::string, ArenaMapLook> Map;
  static constexpr auto Fields = FieldList(Field("Groups", &ArenaKit::Groups), Field("Map", &ArenaKit::Map));
};

}  // namespace Skelder
