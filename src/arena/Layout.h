#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "arena/Ground.h"
#include "engine/Random.h"
#include "engine/physics/Footprint.h"

namespace Skelder {

class TemplateLibrary;

struct PlacedPiece {
  std::string Piece;
  Vec2 At;
  float Turn = 0;
  float Scale = 1;
};

// The ground that a piece covers, as its template defines it.
struct PieceShape {
  std::vector<Footprint> Solid;
  std::vector<Footprint> Inside;  // the areas of its triggers, which are rooms
  BiomeType Floor = BiomeType::None;
};

// Measures each object template once.
class PieceShapes {
public:
  explicit PieceShapes(TemplateLibrary& templates) : _templates(templates) {}
  const PieceShape& Get(const std::string& piece);

private:
  TemplateLibrary& _templates;
  std::map<std::string, PieceShape> _shapes;
};

// A group of bushes that form one hiding place.
struct PlacedBush {
  BiomeType Type;
  std::string Look;  // its clumps have the template "arena/<Look>Clump"
  uint8_t Id = 0;
  std::vector<Footprint> Clumps;  // as circles
  Vec2 At;
  float Reach = 0;  // the distance from At to its furthest point

  bool Covers(Vec2 place, float margin = 0) const;
};

// Decides where everything stands. Between any two solid things there is room for a player, unless the
// description puts them together. So scattered things can't block a way or create a dead end.
class Layout {
public:
  Layout(const ArenaFile& file, const ArenaKit& kit, const Ground& ground, PieceShapes& shapes);

  const std::vector<PlacedPiece>& Pieces() const { return _pieces; }
  const std::vector<PlacedBush>& Bushes() const { return _bushes; }
  const std::vector<Footprint>& Solids() const { return _solids; }
  const std::vector<std::pair<BiomeType, Footprint>>& Floors() const { return _floors; }
  // Returns the distance from a place to the nearest solid thing, or `most` if there is nothing within it.
  float ToSolid(Vec2 place, float most = 12) const;

private:
  std::vector<PlacedPiece> Spread(const ArenaPart& part, const PlacedPiece& under, int depth = 0) const;
  bool Fits(const std::vector<PlacedPiece>& pieces);
  void Add(const std::vector<PlacedPiece>& pieces);
  bool Place(const std::string& piece, Vec2 at, float turn, float scale, bool ifItFits);
  void PlaceRidges();
  void PlaceBridges();
  void PlantThickets();
  bool IsClearing(Vec2 place) const;
  void StrewPieces();
  void StrewBushes();
  void AddBush(PlacedBush bush, const std::string& look);
  bool IsOnSite(Vec2 place, float margin) const;
  bool IsInHouse(Vec2 place, float margin) const;
  bool IsPlanted(Vec2 place, float margin) const;

  template <class F>
  void ForEachNear(Vec2 place, float reach, F&& call) const;

  const ArenaFile& _file;
  const ArenaKit& _kit;
  const Ground& _ground;
  PieceShapes& _shapes;
  Random _random;
  std::vector<PlacedPiece> _pieces;
  std::vector<PlacedBush> _bushes;
  std::vector<Footprint> _solids;
  std::vector<std::pair<BiomeType, Footprint>> _floors;
  // The indices of solid things in each square of 16 units
  std::map<std::pair<int, int>, std::vector<size_t>> _near;
};

}  // namespace Skelder
