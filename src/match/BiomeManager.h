#pragma once

#include <map>
#include <optional>

#include "core/BiomeMap.h"
#include "engine/Ref.h"

namespace Skelder {

class SceneObject;
class World;

// Knows the kind of ground at each place of the arena, and the object of each lake, ice patch and bush.
// Server and clients read the same map and change it alike.
class BiomeManager {
public:
  explicit BiomeManager(World& world);

  // Reads the map of the active scene. Without one all is grass.
  void LoadBiome();

  bool Contains(Vec2 position) const { return _quadTree.ContainsPoint(position.x, position.y); }
  // (None, 0) outside the map.
  BiomeCell GetBiome(Vec2 position) const;
  BiomeCell GetBiome(Vec3 position) const { return GetBiome(ToVector2(position)); }
  // Turns the ground in a rectangle around `pos` into one without an object, but only where `where` says so.
  void UpdateBiome(
      BiomeType biome, Vec2 pos, float boxWidth, float boxHeight,
      bool (*where)(BiomeType) = [](BiomeType) { return true; });
  const std::map<BiomeCell, Ref<SceneObject>>& Objects() const { return _targets; }

  // Ignored for id 0. Throws std::logic_error when there is one already.
  void InjectObject(SceneObject* object, BiomeType biomeType, uint8_t id);
  // Null for none.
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
