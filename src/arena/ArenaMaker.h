#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "arena/Layout.h"
#include "engine/navigation/NavMesh.h"

namespace Skelder {

class IContent;

// Makes an arena from its description: "arena/<name>.json" of the content becomes the scene of that name with
// its ground, navigation mesh, places and map. The same description always makes the same arena.
class ArenaMaker {
public:
  // Throws ContentError.
  ArenaMaker(IContent& content, const std::string& name);
  ~ArenaMaker();

  // Everything that the game loads, by its path in the content.
  std::map<std::string, std::string> Files();

  struct View {
    Vec2 Middle;
    float Width = 400;
    int Pixels = 1600;
    bool Markers = true, Mesh = false, Biomes = false;
  };
  // A PNG file.
  std::string Picture(const View& view);
  // Its faults as a place to play, one line each; "" when there are none.
  std::string Faults();
  // Figures of each region, for whoever tunes it: how far one sees, how near cover is.
  std::string Report();

private:
  struct Marker {
    std::string Set;
    Vec2 At;
    float Turn = 0;
    std::string Json;   // its components, as JSON members
    std::string Group;  // the object of the set that it lies under
    float Radius = 0;
  };

  void MakeNavMesh();
  void MakeMarkers();
  bool IsWalkable(Vec2 place) const;
  // As far from each other as so many can be.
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
