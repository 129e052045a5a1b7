#pragma once

#include <map>
#include <optional>

#include "core/BiomeMap.h"
#include "engine/Ref.h"

namespace Skelder {

class SceneObject;
class World;

// The map of the arena's ground: the kind of ground at each place, and the object of each lake, ice patch and
// bush. Server and clients load the same map and apply the same changes.
class BiomeManager {
public:
  explicit BiomeManager(World& world);

  // Loads the map of the active scene. A scene without a map is all grass.
  void LoadBiome();

  bool Contains(Vec2 position) const { return _quadTree.ContainsPoint(position.x, position.y); }
  // Returns (None, 0) for a place outside the map.
  BiomeCell GetBiome(Vec2 position) const;
  BiomeCell GetBiome(Vec3 position) const { return GetBiome(ToVector2(position)); }
  // Changes the ground inside the rectangle around `pos` to `biome`, without an object. Only cells for which
  // `where` returns true are changed.
  void UpdateBiome(
      BiomeType biome, Vec2 pos, float boxWidth, float boxHeight,
      bool (*where)(BiomeType) = [](BiomeType) { return true; });
  const std::map<BiomeCell, Ref<SceneObject>>& Objects() const { return _targets; }

  // Binds an object to the id that the map uses for it. Id 0 is ignored. Throws std::logic_error if the id is
  // taken.
  void InjectObject(SceneObject* object, BiomeType biomeType, uint8_t id);
  // Returns null if the cell belongs to no object.
  SceneObject* GetTargetObj(BiomeCell cell) const;

private:
  World& _world;
  BiomeMap _quadTree;
  std::map<BiomeCell, Ref<SceneObject>> _targets;
};

constexpr bool IsBush(BiomeType biomeType) {
  return biomeType == BiomeType::BushDefault || biomeType == BiomeType::BushSavannah ||
         biomeType == BiomeType::BushJungle;
}

}  // namespace Skelder
