#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/view/Camera.h"

namespace Skelder {

class World;
struct CharactersConfigObject;

// Photographs the characters' models as pictures for the canvas. A service of each world with a stage, so the
// pictures stay when screens change.
class Portraits {
public:
  // Takes one picture in each frame. Until then, its place on the screens is empty. Does nothing if they have
  // all been taken.
  static void Take(World& world, const CharactersConfigObject& characters);

  Portraits() = default;

private:
  std::vector<RenderTextureRef> _taken;
  static Routine TakeEach(World& world, const CharactersConfigObject& characters, Portraits& portraits);
};

}  // namespace Skelder
