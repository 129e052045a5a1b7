#pragma once

#include <cstdint>

#include "engine/Fields.h"
#include "engine/net/NetworkIdentity.h"

namespace Skelder {

// The player who made a shot, a bomb or a trap, and its team. This is stored when the thing is made, because
// dead players have no team, and what they have thrown must still spare their team-mates.
struct Owner {
  NetId PlayerNetId = 0;
  uint8_t TeamId = 0;

  static Owner Of(const SceneObject& player);
  // True for the player itself and its team-mates. Scenery and things are never friends.
  bool IsFriend(const SceneObject& other) const;

  static constexpr auto Fields =
      FieldList(Field("PlayerNetId", &Owner::PlayerNetId), Field("TeamId", &Owner::TeamId));
};

}  // namespace Skelder
