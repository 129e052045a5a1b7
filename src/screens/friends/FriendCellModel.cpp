#include "screens/friends/FriendCellModel.h"

namespace Skelder {

std::vector<FriendCellModel> BuildSectionData(const MetagameFriendsCache& friends,
                                              const MetagameFriendsCache::TeamMembers& team, bool connected) {
  using enum FriendCellModel::Kind;
  std::vector<FriendModel> online, offline;
  for (FriendModel& each : friends.FriendsList())
    (each.OnlineStatus == OnlineStatus::Offline ? offline : online).push_back(std::move(each));

  std::vector<FriendCellModel> rows;
  const auto add = [&](const char* header, std::vector<FriendModel>& section) {
    if (section.empty()) return;
    const bool isFirst = rows.empty();
    rows.push_back({.CellType = Header, .Text = header, .Count = section.size()});
    if (isFirst && !connected) rows.push_back({.CellType = LoginCell});
    for (FriendModel& each : section) {
      // Tapping a friend who is offline shows a message.
      const bool isEnabled =
          each.OnlineStatus == OnlineStatus::Offline || friends.IsFriendsAvailableForInvite(team, each.Id);
      rows.push_back({.CellType = FriendCell, .Friend = std::move(each), .ButtonEnabled = isEnabled});
    }
  };
  add("online ({0})", online);
  add("offline ({0})", offline);
  return rows;
}

}  // namespace Skelder
