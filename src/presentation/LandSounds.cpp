/*
 * Turns the biomes around the sound engine's listener into mix parameters. About ten times a
 * second it looks up 16 points on two rings, adds up a share for each kind of ground, and moves
 * the smoothed values in _near towards the result before sending them.
 */
#include "presentation/LandSounds.h"

#include <optional>

#include "core/GameCore.h"
#include "engine/sound/SoundEngine.h"
#include "match/BiomeManager.h"

namespace Skelder {

namespace {
// Returns the index in LandSounds::Parameters.
std::optional<size_t> SoundOf(BiomeType biome) {
  switch (biome) {
    case BiomeType::GrassDefault:
    case BiomeType::BushDefault:
    case BiomeType::BushJungle:
      return 0;
    case BiomeType::GrassSavannah:
    case BiomeType::BushSavannah:
      return 1;
    case BiomeType::Snow:
    case BiomeType::Ice:
      return 2;
    case BiomeType::Rock:
      return 3;
    case BiomeType::Water:
      return 4;
    default:
      return std::nullopt;
  }
}
}  // namespace

void LandSounds::OnFrame() {
  constexpr float every = 0.1f, catchUp = 0.12f;
  if ((_rest -= GetWorld().Time.FrameSeconds) > 0) return;
  // Set afresh, not added to, so a long frame leads to one check and not to several.
  _rest = every;
  auto* engine = GetWorld().FindService<SoundEngine>();
  BiomeManager* land = GameCore::Of(GetWorld()).BiomeManager.get();
  if (!engine || !engine->Listener || !land) return;

  std::array<float, Parameters.size()> found{};
  constexpr int directions = 8;
  constexpr std::array distances = {3.f, 8.f};
  // Each point counts 6.25, so four points on rock give 25. Points for which SoundOf returns
  // nothing leave the sum below 100.
  constexpr float share = 100.f / (directions * distances.size());
  for (int i = 0; i < directions; i++)
    for (float distance : distances) {
      Vec3 there = Quat::Yaw(360.f / directions * static_cast<float>(i)) * Vec3{0, 0, distance};
      if (auto sound = SoundOf(land->GetBiome(engine->Listener->Position() + there).Type))
        found[*sound] += share;
    }
  for (size_t i = 0; i < Parameters.size(); i++) {
    // Closes 12% of the gap at each check: from 0 towards 50 it goes to 6, then 11.28.
    _near[i] = Lerp(_near[i], found[i], catchUp);
    engine->SetParameter(Parameters[i], _near[i]);
  }
}

}  // namespace Skelder
