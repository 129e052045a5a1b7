#include "match/BiomeManager.h"

#include <stdexcept>

#include "core/AssetBundleLibrary.h"
#include "engine/World.h"

namespace Skelder {

namespace {
// A map that is all grass. Its cells can be as small as those of a generated map, because bites into bushes
// split them down to that size.
BiomeMap AllGrass() {
  constexpr float size = 600, precision = 1;
  ByteWriter writer;
  writer.Float(size);
  writer.Float(precision);
  writer.Bool(true);
  Write(writer, BiomeCell{BiomeType::GrassDefault, 0});
  return ReadBiomeMap(writer.Data());
}
}  // namespace

BiomeManager::BiomeManager(World& world) : _world(world), _quadTree(AllGrass()) {}

void BiomeManager::LoadBiome() {
  _quadTree = AllGrass();
  auto bundle = AssetBundleLibrary::GetInstance(_world).BundleGameplay();
  if (!bundle) return;
  std::string path = "scenes/Biome" + _world.ActiveScene().Name + ".bytes";
  auto bytes = bundle->Content().Read(path);
  if (!bytes) return;
  try {
    _quadTree = ReadBiomeMap({reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size()});
  } catch (const WireError& error) {
    LogError(path + ": expected a biome map (" + error.what() + "); all ground is grass now");
  }
}

BiomeCell BiomeManager::GetBiome(Vec2 position) const {
  return Contains(position) ? _quadTree.GetValue(position.x, position.y) : BiomeCell{};
}

void BiomeManager::UpdateBiome(BiomeType biome, Vec2 pos, float boxWidth, float boxHeight,
                               bool (*where)(BiomeType)) {
  _quadTree.SetValue({biome, 0},
                     {.Left = pos.x - boxWidth / 2,
                      .Right = pos.x + boxWidth / 2,
                      .Up = pos.y + boxHeight / 2,
                      .Down = pos.y - boxHeight / 2},
                     [where](const BiomeCell& cell) { return where(cell.Type); });
}

void BiomeManager::InjectObject(SceneObject* object, BiomeType biomeType, uint8_t id) {
  if (id == 0 || !object) return;
  Ref<SceneObject>& target = _targets[{biomeType, id}];
  if (target)
    throw std::logic_error("\"" + object->Name + "\": there is already a biome object " +
                           std::string(NameOf(biomeType)) + " " + std::to_string(id));
  target = object;
}

SceneObject* BiomeManager::GetTargetObj(BiomeCell cell) const {
  auto found = _targets.find(cell);
  return found == _targets.end() ? nullptr : found->second.Get();
}

}  // namespace Skelder
