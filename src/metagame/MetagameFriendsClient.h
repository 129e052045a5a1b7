#pragma once

#include <set>

#include "metagame/MetagameFriendsCache.h"
#include "metagame/MetagameSyncClient.h"

namespace protos {
class FriendRequestPush;
}

namespace Skelder {

// The player's friends. There is one for each run, since it listens to what others do: who asks to be a
// friend, who has accepted, who comes and goes.
class MetagameFriendsClient {
public:
  MetagameFriendsClient(IMetagamePushClient& client, MetagameClientQueue& queue,
                        std::unique_ptr<MetagameSyncClient> accounts,
                        std::shared_ptr<MetagameFriendsCache> friends);

  // Loads all of them, those of a linked social network too.
  void GetFriends(Done success = {}, CodeCallback failure = {});
  // The code by which others find this player.
  void GetTag(std::function<void(const std::string&)> success, CodeCallback failure = {});
  // Asks the player of that code, as it was typed, to be a friend.
  void InviteFriendByTag(const std::string& tag, Done success = {}, CodeCallback failure = {});
  // Loads the new friend, too.
  void AcceptFriendRequest(const std::string& requestorId, Done success = {}, CodeCallback failure = {});
  // Ends a friendship, or declines a request.
  void DeleteRelationship(const std::string& playerId, Done success = {}, CodeCallback failure = {});

  // For as long as the connection is kept. The backend repeats open requests with each list of friends: one
  // that the player has just answered isn't told again.
  [[nodiscard]] Connection AddFriendRequestObserverCallback(
      std::function<void(const protos::FriendRequestPush&)> callback) {
    return _friendRequested.Connect(std::move(callback));
  }

private:
  void GetFriends(const std::vector<std::string>& socialIds, Done success, CodeCallback failure);
  // Sends what the player says to another one's request.
  template <class Route, class Args>
  void AnswerRequest(const Route& route, const std::string& playerId, const Args& args, Done success,
                     CodeCallback failure);

  MetagameClientQueue& _queue;
  const std::unique_ptr<MetagameSyncClient> _accounts;
  const std::shared_ptr<MetagameFriendsCache> _friends;
  Signal<const protos::FriendRequestPush&> _friendRequested;
  std::set<std::string> _answering;  // whose requests the backend may not know to be answered
  Connection _requests, _acceptances, _statuses;
  Lifetime _lifetime;
};

}  // namespace Skelder
