#include "presentation/ArenaGround.h"

#include <algorithm>
#include <array>

#include "core/AssetBundleLibrary.h"
#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/Numbers.h"
#include "engine/Template.h"
#include "engine/view/Stage.h"
#include "match/BiomeManager.h"
#include "presentation/GroundDetails.h"
#include "presentation/QualityManager.h"

namespace Skelder {

namespace {
constexpr float PatchSize = 8;
constexpr int PatchesAround = 3;

// Returns smooth random values in two sizes, so that the ground never has one flat colour. Opposite edges fit
// together.
Bytes MakeGrain(int side) {
  Random random(5);
  Bytes pixels(static_cast<size_t>(4 * side * side));
  for (size_t channel = 0; channel < 4; channel++) {
    int cells = channel % 2 == 0 ? 8 : 32;
    std::vector<float> values(static_cast<size_t>(cells * cells));
    for (float& value : values) value = random.Value();
    auto at = [&](int x, int y) { return values[static_cast<size_t>(y % cells * cells + x % cells)]; };
    auto ease = [](float t) { return t * t * (3 - 2 * t); };
    for (int y = 0; y < side; y++)
      for (int x = 0; x < side; x++) {
        float u = static_cast<float>(x * cells) / static_cast<float>(side);
        float v = static_cast<float>(y * cells) / static_cast<float>(side);
        int cx = RoundDown(u), cy = RoundDown(v);
        u = ease(u - static_cast<float>(cx)), v = ease(v - static_cast<float>(cy));
        float value =
            Lerp(Lerp(at(cx, cy), at(cx + 1, cy), u), Lerp(at(cx, cy + 1), at(cx + 1, cy + 1), u), v);
        pixels[static_cast<size_t>(y * side + x) * 4 + channel] = static_cast<uint8_t>(value * 255);
      }
  }
  return pixels;
}

struct PlantKind {
  float Chance;  // the chance of each try
  int Blades;
  float Height, Width, Spread;
  std::array<Color, 3> Flowers;  // black means none
  float FlowerChance;
};
const PlantKind* PlantsOf(BiomeType biome) {
  static const PlantKind meadow{
      0.9f, 5, 0.34f, 0.075f, 0.15f, {{{1, 0.98f, 0.9f}, {1, 0.82f, 0.25f}, {0.98f, 0.5f, 0.55f}}}, 0.1f};
  static const PlantKind savannah{
      0.9f, 6, 0.5f, 0.06f, 0.2f, {{{1, 0.9f, 0.55f}, {0.95f, 0.6f, 0.3f}, {1, 0.9f, 0.55f}}}, 0.05f};
  static const PlantKind snow{
      0.16f, 4, 0.26f, 0.05f, 0.1f, {{{0.7f, 0.85f, 1}, {0.7f, 0.85f, 1}, {0.7f, 0.85f, 1}}}, 0};
  static const PlantKind rock{
      0.2f, 4, 0.3f, 0.05f, 0.12f, {{{0.9f, 0.45f, 0.5f}, {0.9f, 0.45f, 0.5f}, {0.9f, 0.45f, 0.5f}}}, 0.1f};
  switch (biome) {
    case BiomeType::GrassDefault:
      return &meadow;
    case BiomeType::GrassSavannah:
      return &savannah;
    case BiomeType::Snow:
      return &snow;
    case BiomeType::Rock:
      return &rock;
    default:
      return nullptr;
  }
}

void AddBlade(Mesh& mesh, Vec3 foot, Vec3 side, Vec3 tip, Color low, Color high) {
  auto first = static_cast<uint32_t>(mesh.Vertices.size());
  // The second texture coordinate says how far a vertex bends in the wind.
  mesh.Vertices.push_back({foot - side, {0, 1, 0}, {0, 0}, ToBytes(low)});
  mesh.Vertices.push_back({foot + side, {0, 1, 0}, {0, 0}, ToBytes(low)});
  mesh.Vertices.push_back({foot + tip, {0, 1, 0}, {0, 1}, ToBytes(high)});
  for (uint32_t i = 0; i < 3; i++) mesh.Indices.push_back(first + i);
}
}  // namespace

void ArenaGround::Start() {
  GetObject().SetLayer(Layer::Ground);
  auto& stage = GetWorld().Service<Stage>();
  auto bytes = AssetBundleLibrary::GetInstance(GetWorld()).BundleGameplay()->Content().Read(File);
  if (!bytes) throw ContentError(File + ": expected the ground of this arena; it can't be seen now");
  _look = ReadGroundLook({reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size()});

  constexpr int grainSide = 128;
  ICanvasBackend& textures = stage.View().Canvas();
  _land = textures.MakeTexture(_look.Side, _look.Side, _look.Land.data());
  _paths = textures.MakeTexture(_look.Side, _look.Side, _look.Paths.data());
  _grain = textures.MakeTexture(grainSide, grainSide, MakeGrain(grainSide).data());
  auto& plane = GetObject().Add<MeshRenderer>();
  plane.CastsShadow = false;
  plane.Content = MakeGroundPlane(_look.Width, _look.Width);
  plane.SetMaterial(stage.Materials.Get("ArenaGround"));
  plane.Own.SetTexture("_Land", _land);
  plane.Own.SetTexture("_Paths", _paths);
  plane.Own.SetTexture("_Grain", _grain);
  plane.Own.Set("_Width", static_cast<float>(_look.Width));
  if (auto* quality = GetWorld().FindService<QualityManager>())
    _qualityChanged = quality->OnQualityChanged.Connect([this] { Regrow(); });
}

void ArenaGround::Regrow() {
  for (const auto& [patch, plants] : _plants) GetWorld().Destroy(plants.Get());
  _plants.clear();
}

void ArenaGround::OnDestroy() {
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage) return;
  for (TextureId texture : {_land, _paths, _grain})
    if (texture) stage->View().Canvas().DropTexture(texture);
}

// Adds the plants of one patch in each frame where the camera comes near, and removes those that are far
// away.
void ArenaGround::OnFrame() {
  const Camera* camera = Stage::MainCameraOf(GetWorld());
  if (!camera || _look.Side == 0) return;
  Vec3 seen = camera->Focus();
  Patch middle{RoundDown(seen.x / PatchSize), RoundDown(seen.z / PatchSize)};
  auto away = [&](Patch patch) {
    return std::max(std::abs(patch.first - middle.first), std::abs(patch.second - middle.second));
  };
  for (auto entry = _plants.begin(); entry != _plants.end();) {
    if (away(entry->first) <= PatchesAround + 1) {
      ++entry;
      continue;
    }
    GetWorld().Destroy(entry->second.Get());
    entry = _plants.erase(entry);
  }
  bool isFirst = _plants.empty();
  for (int ring = 0; ring <= PatchesAround; ring++)
    for (int x = -ring; x <= ring; x++)
      for (int y = -ring; y <= ring; y++) {
        Patch patch{middle.first + x, middle.second + y};
        if (away(patch) != ring || _plants.contains(patch)) continue;
        SceneObject& object = GetWorld().Create("Plants", &GetObject());
        object.SetLayer(Layer::Ground);
        auto& renderer = object.Add<MeshRenderer>();
        renderer.CastsShadow = false;
        renderer.Content = GrowPlants(patch);
        renderer.SetMaterial(GetWorld().Service<Stage>().Materials.Get("Grass"));
        _plants[patch] = &object;
        if (!isFirst) return;
      }
}

MeshRef ArenaGround::GrowPlants(Patch patch) const {
  auto mesh = std::make_shared<Mesh>();
  mesh->Name = "Plants";
  Random random(static_cast<uint64_t>((patch.first + 500) * 1000 + patch.second + 500));
  constexpr int tries = 46;
  for (int i = 0; i < tries; i++) {
    Vec2 place = Vec2{static_cast<float>(patch.first) + random.Value(),
                      static_cast<float>(patch.second) + random.Value()} *
                 PatchSize;
    const PlantKind* kind = PlantsOf(BiomeAt(place));
    if (!kind || random.Value() > kind->Chance || DistanceAt(_look.Land, place) < 0.12f ||
        DistanceAt(_look.Paths, place) < 0.3f) {
      continue;
    }
    Color land = ColorAt(_look.Land, place);
    Color low = Lerp(land, {0.1f, 0.3f, 0.15f}, 0.16f), high = Lerp(land, {1, 1, 0.6f}, 0.22f);
    float size = random.Range(0.7f, 1.25f);
    for (int blade = 0; blade < kind->Blades; blade++) {
      Vec3 foot = ToVector3(place + Vec2{random.Range(-1.f, 1.f), random.Range(-1.f, 1.f)} * kind->Spread);
      Vec3 lean{random.Range(-0.14f, 0.14f), kind->Height * size * random.Range(0.7f, 1.f),
                random.Range(-0.1f, 0.12f)};
      AddBlade(*mesh, foot, {kind->Width * size, 0, 0}, lean, low, high);
    }
    if (random.Value() > kind->FlowerChance * 2) continue;
    Color petal = kind->Flowers[static_cast<size_t>(random.Range(0, 3))];
    for (int flower = 0; flower < 3; flower++) {
      Vec3 at = ToVector3(place + Vec2{random.Range(-0.4f, 0.4f), random.Range(-0.3f, 0.3f)}) +
                Vec3{0, kind->Height * 0.9f, 0};
      constexpr float r = 0.075f;
      for (float turn : {0.f, 60.f}) {
        Quat rotation = Quat::Yaw(turn);
        AddBlade(*mesh, at - rotation * Vec3{0, 0, r * 0.6f}, rotation * Vec3{r, 0, 0},
                 rotation * Vec3{0, 0.02f, r * 1.7f}, petal, petal);
      }
    }
  }
  const auto* quality = GetWorld().FindService<QualityManager>();
  if (quality && quality->Quality().Has("Detail")) ScatterDetails(*mesh, random, patch);
  mesh->Changed();
  return mesh;
}

void ArenaGround::ScatterDetails(Mesh& mesh, Random& random, Patch patch) const {
  constexpr int places = 26;
  constexpr float step = 0.5f;
  for (int i = 0; i < places; i++) {
    const Vec2 place = Vec2{static_cast<float>(patch.first) + random.Value(),
                            static_cast<float>(patch.second) + random.Value()} *
                       PatchSize;
    auto toPath = [&](Vec2 off) { return DistanceAt(_look.Land, place + off); };
    // A path runs at a right angle to the direction that leads out of it.
    const Vec2 out{toPath({step, 0}) - toPath({-step, 0}), toPath({0, step}) - toPath({0, -step})};
    const Vec2 along = out == Vec2{} ? Vec2{1, 0} : Vec2{-out.y, out.x}.Normalized();
    AddGroundDetail(mesh, random,
                    {place, BiomeAt(place), ColorAt(_look.Land, place), ColorAt(_look.Paths, place),
                     toPath({}), DistanceAt(_look.Paths, place), along});
  }
}

BiomeType ArenaGround::BiomeAt(Vec2 place) const {
  const auto& biomes = GameCore::Of(GetWorld()).BiomeManager;
  return biomes ? biomes->GetBiome(place).Type : BiomeType::GrassDefault;
}

size_t ArenaGround::PixelAt(Vec2 place) const {
  float width = _look.Width, side = _look.Side;
  auto index = [&](float value) {
    return static_cast<size_t>(std::clamp((value / width + 0.5f) * side, 0.f, side - 1));
  };
  return (index(place.y) * _look.Side + index(place.x)) * 4;
}
float ArenaGround::DistanceAt(const Bytes& picture, Vec2 place) const {
  return static_cast<float>(picture[PixelAt(place) + 3]) / 127.5f - 1;
}
Color ArenaGround::ColorAt(const Bytes& picture, Vec2 place) const {
  const uint8_t* pixel = &picture[PixelAt(place)];
  return {static_cast<float>(pixel[0]) / 255, static_cast<float>(pixel[1]) / 255,
          static_cast<float>(pixel[2]) / 255};
}

}  // namespace Skelder
