#pragma once

#include <set>

#include "metagame/MetagameFriendsCache.h"
#include "metagame/MetagameSyncClient.h"

namespace protos {
class FriendRequestPush;
}

namespace Skelder {

// The player's friends. Each run has one, because it always listens to other players: to their requests, to
// their answers, and to their status.
class MetagameFriendsClient {
public:
  MetagameFriendsClient(IMetagamePushClient& client, MetagameClientQueue& queue,
                        std::unique_ptr<MetagameSyncClient> accounts,
                        std::shared_ptr<MetagameFriendsCache> friends);

  // Loads all friends, also those of a linked social network.
  void GetFriends(Done success = {}, CodeCallback failure = {});
  // Asks for the code by which others find this player.
  void GetTag(std::function<void(const std::string&)> success, CodeCallback failure = {});
  // Sends a friend request to the player with this code. The code may be as the user has typed it.
  // `success` gets that player, who may already be a friend.
  void InviteFriendByTag(const std::string& tag,
                         std::function<void(const protos::FriendProfile&)> success = {},
                         CodeCallback failure = {});
  // Also loads the new friend.
  void AcceptFriendRequest(const std::string& requestorId, Done success = {}, CodeCallback failure = {});
  // Ends a friendship, or declines a friend request.
  void DeleteRelationship(const std::string& playerId, Done success = {}, CodeCallback failure = {});

  // Called for each friend request for as long as the connection is kept. The backend repeats open requests
  // with each list of friends; requests that the player has just answered are left out.
  [[nodiscard]] Connection AddFriendRequestObserverCallback(
      std::function<void(const protos::FriendRequestPush&)> callback) {
    return _friendRequested.Connect(std::move(callback));
  }

private:
  void GetFriends(const std::vector<std::string>& socialIds, Done success, CodeCallback failure);
  // Sends the player's answer to a friend request.
  template <class Route, class Args>
  void AnswerRequest(const Route& route, const std::string& playerId, const Args& args, Done success,
                     CodeCallback failure);

  MetagameClientQueue& _queue;
  const std::unique_ptr<MetagameSyncClient> _accounts;
  const std::shared_ptr<MetagameFriendsCache> _friends;
  Signal<const protos::FriendRequestPush&> _friendRequested;
  // Players whose requests are answered here, although the backend may not know it yet
  std::set<std::string> _answering;
  Connection _requests, _acceptances, _statuses;
  Lifetime _lifetime;
};

}  // namespace Skelder
