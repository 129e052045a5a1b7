#pragma once

#include "PlayerStore.h"
#include "protocol/friend_profile.pb.h"

namespace Skelder {

// What a player's friends, and those who may become friends, see of them.
protos::FriendProfile FriendProfileOf(PlayerStore& store, const std::string& playerId,
                                      protos::OnlineStatus status);

}  // namespace Skelder
