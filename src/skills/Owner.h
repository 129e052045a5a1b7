#pragma once

#include <cstdint>

#include "engine/Fields.h"
#include "engine/net/NetworkIdentity.h"

namespace Skelder {

// Who made a shot, a bomb or a trap, and for which team. It is noted when the thing is made: the dead and
// those who have left belong to no team, but what they have thrown still spares their friends.
struct Owner {
  NetId PlayerNetId = 0;
  uint8_t TeamId = 0;

  static Owner Of(const SceneObject& player);
  // The player itself and its team. Scenery and things are nobody's friends.
  bool IsFriend(const SceneObject& other) const;

  static constexpr auto Fields =
      FieldList(Field("PlayerNetId", &Owner::PlayerNetId), Field("TeamId", &Owner::TeamId));
};

}  // namespace Skelder
