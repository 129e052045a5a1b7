#pragma once

#include <functional>

#include "core/SoundTypes.h"
#include "engine/World.h"

namespace Skelder {

// How the screens are heard. Whoever owns the sound of a world sets it; without one they are silent.
struct UiSounds {
  std::function<void(SoundType, SceneObject&)> Play;
  std::function<void(const SoundEvent&, SceneObject&)> Post;
};

inline void PlayUiSound(SoundType sound, SceneObject& on) {
  auto* sounds = on.GetWorld().FindService<UiSounds>();
  if (sounds && sounds->Play) sounds->Play(sound, on);
}
inline void PostUiSound(const SoundEvent& sound, SceneObject& on) {
  auto* sounds = on.GetWorld().FindService<UiSounds>();
  if (sounds && sounds->Post && sound.IsValid()) sounds->Post(sound, on);
}

}  // namespace Skelder
