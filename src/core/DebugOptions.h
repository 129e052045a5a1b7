#pragma once

#include "engine/World.h"

namespace Skelder {

// Switches for whoever tries the game out. They last as long as the run.
struct DebugOptions {
  bool ZeroCooldown = false;  // the own skills are free at once after each use

  static DebugOptions& Of(World& world) {
    DebugOptions* options = world.FindService<DebugOptions>();
    return options ? *options : world.AddService<DebugOptions>();
  }
};

}  // namespace Skelder
