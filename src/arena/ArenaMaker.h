#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "arena/Layout.h"
#include "engine/navigation/NavMesh.h"

namespace Skelder {

class IContent;

// Creates an arena from its description: from "arena/<name>.json" it makes the scene with that name, its
// ground, navigation mesh, markers and map. The same description always gives the same arena.
class ArenaMaker {
public:
  // Throws ContentError.
  ArenaMaker(IContent& content, const std::string& name);
  ~ArenaMaker();

  // Returns all files that the game loads, by their paths in the content.
  std::map<std::string, std::string> Files();

  struct View {
    Vec2 Middle;
    float Width = 400;
    int Pixels = 1600;
    bool Markers = true, Mesh = false, Biomes = false;
  };
  // Returns a PNG file.
  std::string Picture(const View& view);
  // Returns what would be bad for playing, one line each, or "".
  std::string Faults();
  // Returns numbers for each region, such as how far players see and how near cover is.
  std::string Report();

private:
  struct Marker {
    std::string Set;
    Vec2 At;
    float Turn = 0;
    std::string Json;   // the components as members of a JSON object
    std::string Group;  // the parent object, if it belongs to a set
    float Radius = 0;
  };

  void MakeNavMesh();
  void MakeMarkers();
  bool IsWalkable(Vec2 place) const;
  // Returns `count` places as far apart from each other as possible.
  std::vector<Vec2> Spread(int count, const std::function<bool(Vec2)>& accept,
                           std::vector<Vec2> awayFrom = {});
  Vec2 FreeGroundAt(Vec2 place) const;
  bool IsNarrow(Vec2 place) const;
  float SightFrom(Vec2 place) const;
  struct GroundColors {
    Color Land, Path;
  };
  GroundColors RegionColorsAt(Vec2 place) const;
  Color GroundColorAt(Vec2 place) const;

  std::string GroundBytes() const;
  std::string SceneJson() const;
  std::string BiomeBytes() const;
  BiomeCell BiomeAt(Vec2 place) const;
  std::string MarkerSetJson(const std::string& set) const;
  uint8_t WaterId(int water) const;

  std::string _name;
  ArenaFile _file;
  ArenaKit _kit;
  struct Measuring;
  std::unique_ptr<Measuring> _measuring;
  std::optional<Ground> _ground;
  std::optional<Layout> _layout;
  std::optional<NavMesh> _mesh;
  std::vector<Marker> _markers;
  Random _random;
};

}  // namespace Skelder
