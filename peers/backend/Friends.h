#pragma once

#include "PlayerStore.h"
#include "protocol/friend_profile.pb.h"

namespace Skelder {

// The profile of a player as friends see it, and those who may become friends.
protos::FriendProfile FriendProfileOf(PlayerStore& store, const std::string& playerId,
                                      protos::OnlineStatus status);

}  // namespace Skelder
