#pragma once

#include "characters/HealthRules.h"
#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Stands between its object's health and a blow that comes from an attacker. An object may have several; all
// but the consumable one stay for good, and go on scaling damage when they are used up.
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

  int32_t Size = 0;  // the protection it started with

protected:
  void Awake() override { Size = Protection; }
};

}  // namespace Skelder
