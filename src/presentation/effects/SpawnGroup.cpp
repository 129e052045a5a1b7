/*
 * Play starts the clock of a group, and Playing then shows at most one random effect per call
 * while the clock is between Delay and Duration.
 */
#include "presentation/effects/SpawnGroup.h"

#include "core/CollectionExtensions.h"
#include "engine/World.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/PassingEffect.h"

namespace Skelder {

void TransformsAndPrefabsGroup::Play(const World& world) {
  _isPlaying = true;
  _began = _lastShown = world.Time.GameSeconds;
}

void TransformsAndPrefabsGroup::Playing(World& world) {
  const double now = world.Time.GameSeconds;
  if (!_isPlaying || _total > MaxParticles || Transforms.empty() || Particles.empty()) return;
  _isPlaying = now - _began < Duration;
  // Both times count from Play: a Delay of 0.5 and a Duration of 2 leave 1.5 seconds. A Rating of
  // 2 needs more than 0.5 seconds between effects.
  if (!_isPlaying || now - _began <= Delay || (now - _lastShown) * Rating <= 1) return;
  _lastShown = now;
  _total++;
  const Ref<SceneObject> place = CollectionExtensions::RandomOf(world.Effects, Transforms);
  const std::string effect = CollectionExtensions::RandomOf(world.Effects, Particles);
  if (place) ShowPassingEffect(world, effect, place->Position(), place->Rotation(), place.Get());
}

}  // namespace Skelder
