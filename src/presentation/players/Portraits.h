#pragma once

#include <vector>

#include "engine/Routine.h"
#include "engine/view/Camera.h"

namespace Skelder {

class World;
struct CharactersConfigObject;

// The canvas' pictures of the characters, photographed from their models. A service of a world with a stage:
// screens come and go, the pictures stay.
class Portraits {
public:
  // One a frame; until then their places stay empty. Does nothing when they are there.
  static void Take(World& world, const CharactersConfigObject& characters);

  Portraits() = default;

private:
  std::vector<RenderTextureRef> _taken;
  static Routine TakeEach(World& world, const CharactersConfigObject& characters, Portraits& portraits);
};

}  // namespace Skelder
