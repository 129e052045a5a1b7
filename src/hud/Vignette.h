#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// How a blow tints the screen: the harder it is, the redder, the further in and the longer.
struct DamageTint {
  float Alpha = 0;
  float InnerCircle = 15, OuterCircle = 30;
  float FadeSeconds = 0;
  static DamageTint Of(float damage, float maxHealth);
};

// Colours the edges of the screen, by the Surround on its object. A circle of radius 15 touches its corners.
class Vignette final : public Component {
public:
  void FocusSelf(Color color, float innerCircle, float outerCircle);
  void Focus(Vec3 position, Color color, float innerCircle, float outerCircle);
  // A new blow takes over from where the last one's tint is.
  void ShowDamage(float damage, float maxHealth);

private:
  void Show(const DamageTint& tint);
  DamageTint _shown;
  Sequence _hit;
};

}  // namespace Skelder
