#pragma once

#include <optional>
#include <string>
#include <vector>

#include "metagame/MetagameFriendsCache.h"

namespace Skelder {

// A row in the list of friends.
struct FriendCellModel {
  enum class Kind { Header, FriendCell, LoginCell };
  Kind CellType = Kind::Header;
  std::string Text;  // for a header: the key of its text, which contains the number of friends below it
  size_t Count = 0;
  std::optional<FriendModel> Friend;
  bool ButtonEnabled = true;
};

// Returns first the friends who are online and then the others, each with a header. A player without a
// connection to the social network also gets a row with the question to log in.
std::vector<FriendCellModel> BuildSectionData(const MetagameFriendsCache& friends,
                                              const MetagameFriendsCache::TeamMembers& team, bool connected);

}  // namespace Skelder
