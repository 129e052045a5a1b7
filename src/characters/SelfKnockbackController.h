#pragma once

#include "core/GameBehaviour.h"
#include "engine/Fields.h"

namespace Skelder {

// Pushes its player backwards when it fires, on the server and on the player's own client.
class SelfKnockbackController final : public GameBehaviour {
public:
  void ApplySelfKnockback(Vec2 direction);

private:
  float _knockback = 0;

public:
  static constexpr auto Fields = FieldList(Field("Knockback", &SelfKnockbackController::_knockback));
};

}  // namespace Skelder
