#pragma once

#include "engine/Math.h"

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

struct RingColors {
  Color Fill, Border;
};
// The ring around a bomb whose fuse has burnt down by this share: its border is white for friends and red for
// enemies, and the more it hurts, the redder it fills.
RingColors RingColorsOf(float burnt, int damage, bool isFriend);

// Shows on the ground how far a thrown bomb reaches, and fills until it goes off.
void ShowRing(SceneObject& bomb, const MatchOnScreen& screen);

}  // namespace Skelder
