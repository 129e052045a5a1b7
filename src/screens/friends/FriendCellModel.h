#pragma once

#include <optional>
#include <string>
#include <vector>

#include "metagame/MetagameFriendsCache.h"

namespace Skelder {

// One row of the list of friends.
struct FriendCellModel {
  enum class Kind { Header, FriendCell, LoginCell };
  Kind CellType = Kind::Header;
  std::string Text;  // of a header: the key, for the number of friends below it
  size_t Count = 0;
  std::optional<FriendModel> Friend;
  bool ButtonEnabled = true;
};

// The friends who are online, then the others, each with a header. Who isn't connected to the social network
// is asked to log in, once.
std::vector<FriendCellModel> BuildSectionData(const MetagameFriendsCache& friends,
                                              const MetagameFriendsCache::TeamMembers& team, bool connected);

}  // namespace Skelder
