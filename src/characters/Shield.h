#pragma once

#include "characters/HealthRules.h"
#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Reduces the damage that its object takes from attackers. An object can have several shields. Those that
// don't come from a consumable stay after their points are used up, and still multiply the damage.
class Shield final : public Component, public ShieldPoints {
public:
  static constexpr auto Fields =
      FieldList(Field("Protection", &Shield::Protection), Field("Infinite", &Shield::Infinite),
                Field("DamageMultiplier", &Shield::DamageMultiplier));

  void Setup(int32_t protection, bool infinite) {
    Protection = Size = protection;
    Infinite = infinite;
  }
  bool HasDamageMultiplier() const { return 0 < DamageMultiplier && DamageMultiplier < 1; }

  int32_t Size = 0;  // the points that it had at first

protected:
  void Awake() override { Size = Protection; }
};

}  // namespace Skelder
