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
  std::optional<int64_t> LastLogin;  // Unix seconds
  std::string Source;
  std::string ProfileLink;  // their id on the social network
  Skelder::OnlineStatus OnlineStatus = Skelder::OnlineStatus::Offline;
  int32_t League = 0;
  std::optional<SocialUser> FriendUser;

  static FriendModel From(const protos::FriendProfile& profile);
  // Takes over what the news has something to say of; the status always, the league never.
  void Merge(const FriendModel& news);
};

// The player's friends, in the backend's order.
class MetagameFriendsCache final
    : public MetagameCache<MetagameFriendsCache, protos::GetRelationshipsResponse> {
public:
  using TeamMembers = std::vector<std::string>;  // ids, the player's own among them

  void UpdateCache(const protos::GetRelationshipsResponse& data) override;
  // Someone who is no friend yet comes with the next full list.
  void UpdateFriend(const protos::FriendProfile& profile);
  // Who the player's friends are on the social network, by their ids there, for this list and those that
  // follow. Tells nobody: shown from the next change on.
  void UpdateFacebookFriends(std::map<std::string, SocialUser> users);

  bool IsLoaded() const { return _friends.has_value(); }
  std::vector<FriendModel> FriendsList() const { return _friends.value_or(std::vector<FriendModel>()); }
  const FriendModel* GetFriendById(const std::string& id) const;
  std::vector<FriendModel> GetAvailableFriends(const TeamMembers& team) const;
  std::optional<std::string> GetOnlineFriendName(const TeamMembers& team) const;
  bool IsFriendsAvailableForInvite(const TeamMembers& team, const std::string& friendId) const;

private:
  void LinkUsers();

  std::optional<std::vector<FriendModel>> _friends;  // none until the first answer
  std::map<std::string, SocialUser> _users;
};

}  // namespace Skelder
