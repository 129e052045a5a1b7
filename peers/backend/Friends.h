#pragma once

#include "PlayerStore.h"
#include "protocol/friend_profile.pb.h"

namespace Skelder {

// Returns the part of a player's profile that friends and future friends see.
protos::FriendProfile FriendProfileOf(PlayerStore& store, const std::string& playerId,
                                      protos::OnlineStatus status);

}  // namespace Skelder
