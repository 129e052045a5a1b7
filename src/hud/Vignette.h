#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// How the edges of the screen turn red after a hit. More damage makes the colour stronger and wider, and lets
// it stay longer.
struct DamageTint {
  float Alpha = 0;
  float InnerCircle = 15, OuterCircle = 30;
  float FadeSeconds = 0;
  static DamageTint Of(float damage, float maxHealth);
};

// Colours the edges of the screen with the Surround on its object. A circle with a radius of 15 touches the
// corners.
class Vignette final : public Component {
public:
  void FocusSelf(Color color, float innerCircle, float outerCircle);
  void Focus(Vec3 position, Color color, float innerCircle, float outerCircle);
  // A new hit continues from the present colour.
  void ShowDamage(float damage, float maxHealth);

private:
  void Show(const DamageTint& tint);
  DamageTint _shown;
  Sequence _hit;
};

}  // namespace Skelder
