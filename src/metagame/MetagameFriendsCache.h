#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "metagame/MetagameCache.h"
#include "services/SocialPlatform.h"

namespace protos {
class FriendProfile;
class GetRelationshipsResponse;
}  // namespace protos

namespace Skelder {

enum class OnlineStatus { Offline = 0, Online = 1, Battle = 2 };

struct FriendModel {
  std::string Id, Name;
  int32_t Score = 0;
  std::string ActiveChar;
  std::optional<int64_t> LastLogin;  // in Unix seconds
  std::string Source;
  std::string ProfileLink;  // the friend's id on the social network
  Skelder::OnlineStatus OnlineStatus = Skelder::OnlineStatus::Offline;
  int32_t League = 0;
  std::optional<SocialUser> FriendUser;

  static FriendModel From(const protos::FriendProfile& profile);
  // Takes over the values that `news` contains. It always takes over the status, and never the league.
  void Merge(const FriendModel& news);
};

// The player's friends, in the order of the backend.
class MetagameFriendsCache final
    : public MetagameCache<MetagameFriendsCache, protos::GetRelationshipsResponse> {
public:
  using TeamMembers = std::vector<std::string>;  // the ids of all members, including the player

  void UpdateCache(const protos::GetRelationshipsResponse& data) override;
  // Updates a friend of the list. New friends only come with the next full list.
  void UpdateFriend(const protos::FriendProfile& profile);
  // Sets who the player's friends are on the social network, by their ids there. Observers are not called:
  // the screens show it with the next change.
  void UpdateFacebookFriends(std::map<std::string, SocialUser> users);

  bool IsLoaded() const { return _friends.has_value(); }
  std::vector<FriendModel> FriendsList() const { return _friends.value_or(std::vector<FriendModel>()); }
  const FriendModel* GetFriendById(const std::string& id) const;
  std::vector<FriendModel> GetAvailableFriends(const TeamMembers& team) const;
  std::optional<std::string> GetOnlineFriendName(const TeamMembers& team) const;
  bool IsFriendsAvailableForInvite(const TeamMembers& team, const std::string& friendId) const;

private:
  void LinkUsers();

  std::optional<std::vector<FriendModel>> _friends;  // nothing until the first answer
  std::map<std::string, SocialUser> _users;
};

}  // namespace Skelder
