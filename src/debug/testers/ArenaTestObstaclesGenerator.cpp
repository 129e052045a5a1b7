/*
 * On start, walks a grid of 201 by 201 whole-number places and puts an obstacle wherever Perlin
 * noise exceeds the threshold of a kind. KindAt chooses the kind from the coordinates alone. Start
 * then chooses a template of that kind and creates it under one common parent.
 */
#include "debug/testers/ArenaTestObstaclesGenerator.h"

#include <cstdlib>

#include "engine/World.h"
#include "ui/Effects.h"

namespace Skelder {

const std::vector<TemplateOf<>>* ArenaTestObstaclesGenerator::KindAt(int x, int z) const {
  // Rare kinds come first. If several kinds want the same place, the first one gets it.
  const struct {
    // A reference, so that the returned pointer leads to the component's own list and not into
    // this local array.
    const std::vector<TemplateOf<>>& Templates;
    float Grain, Above;
  } kinds[] = {{Rocks, 3.5f, 0.97f}, {Bushes, 1.7f, 0.93f}, {Trees, 2.3f, 0.83f}};
  for (const auto& kind : kinds)
    if (PerlinNoise(kind.Grain * static_cast<float>(x), kind.Grain * static_cast<float>(z)) > kind.Above)
      return &kind.Templates;
  return nullptr;
}

void ArenaTestObstaclesGenerator::Start() {
  constexpr int reach = 100;
  auto& templates = GetWorld().Service<TemplateLibrary>();
  SceneObject& parent = GetWorld().Create("ArenaTestScene_Obstacles");
  for (int x = -reach; x <= reach; x++) {
    for (int z = -reach; z <= reach; z++) {
      const auto* kind = KindAt(x, z);
      if (!kind || kind->empty()) continue;
      // The check for an empty list must come first, because of the remainder. With 4 templates, x
      // = -3 and z = 5 give 15 % 4, so index 3.
      const std::string& name = (*kind)[static_cast<size_t>(std::abs(x * z)) % kind->size()];
      if (name.empty()) continue;
      SceneObject& obstacle = templates.Create(name, &parent);
      const float height = obstacle.Position().y;
      obstacle.SetPlace({static_cast<float>(x), height, static_cast<float>(z)}, GetObject().Rotation());
    }
  }
}

}  // namespace Skelder
