#pragma once

#include <set>
#include <string>

#include "engine/Log.h"
#include "engine/World.h"

namespace Skelder {

// Logs a warning only once. For mistakes in content that are found again in each frame or for each player.
inline void WarnOnce(World& world, const std::string& text) {
  struct Told {
    std::set<std::string> Texts;
  };
  Told* told = world.FindService<Told>();
  if (!told) told = &world.AddService<Told>();
  if (told->Texts.insert(text).second) LogWarning(text);
}

}  // namespace Skelder
