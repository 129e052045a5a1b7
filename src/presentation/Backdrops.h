#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/view/Camera.h"

namespace Skelder {

class World;

// The corners of the world behind the menus: each template in "objects/backdrops/" is photographed from its
// own "Camera", and becomes the canvas' picture "backdrop_<name>". Where it has neither ground nor model, the
// picture is transparent. A service of a world with a stage.
class Backdrops {
public:
  // One a frame. Does nothing when they are there.
  static void Take(World& world);

private:
  std::vector<RenderTextureRef> _taken;
  static Routine TakeEach(World& world, Backdrops& backdrops);
};

}  // namespace Skelder
