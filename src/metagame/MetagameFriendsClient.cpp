#include "metagame/MetagameFriendsClient.h"

#include <google/protobuf/util/json_util.h>

#include "metagame/Calls.h"
#include "protocol/accept_friend_request_args.pb.h"
#include "protocol/create_friend_tag_response.pb.h"
#include "protocol/default_answer.pb.h"
#include "protocol/delete_relationship_args.pb.h"
#include "protocol/friend_accept_push.pb.h"
#include "protocol/friend_request_push.pb.h"
#include "protocol/get_relationships_args.pb.h"
#include "protocol/get_relationships_response.pb.h"
#include "protocol/use_friend_tag_args.pb.h"

namespace Skelder {

namespace {
// Doesn't log the friend's id on the social network.
void Log(const std::string& text, google::protobuf::Message& push, protos::FriendProfile& friendInIt) {
  friendInIt.clear_profilelink();
  std::string json;
  (void)google::protobuf::util::MessageToJsonString(push, &json);
  LogInfo(text + " " + json);
}
}  // namespace

MetagameFriendsClient::MetagameFriendsClient(IMetagamePushClient& client, MetagameClientQueue& queue,
                                             std::unique_ptr<MetagameSyncClient> accounts,
                                             std::shared_ptr<MetagameFriendsCache> friends)
    : _queue(queue), _accounts(std::move(accounts)), _friends(std::move(friends)) {
  _requests = Listen(client, Pushes::FriendRequested, [this](protos::FriendRequestPush push) {
    if (!_answering.contains(push.requestor().id())) _friendRequested(push);
    Log("Friend Request received!", push, *push.mutable_requestor());
  });
  _acceptances = Listen(client, Pushes::FriendAccepted, [this](protos::FriendAcceptPush push) {
    GetFriends();
    Log("Friend Request accepted!", push, *push.mutable_acceptor());
  });
  _statuses = Listen(client, Pushes::FriendStatusUpdated, [this](protos::FriendProfile profile) {
    _friends->UpdateFriend(profile);
    Log("Friend status updated!", profile, profile);
  });
}

void MetagameFriendsClient::GetFriends(Done success, CodeCallback failure) {
  SocialPlatform* network =
      _accounts->Get(MetagameSyncProviderType::MetagameSyncProviderFacebook).GetSocialPlatform();
  if (!network || !network->LocalUser() || !network->LocalUser()->Authenticated()) {
    _friends->UpdateFacebookFriends({});
    return GetFriends(std::vector<std::string>(), std::move(success), std::move(failure));
  }

  network->LocalUser()->LoadFriends(_lifetime.Bind([this, network, success, failure](bool) {
    std::map<std::string, SocialUser> users;
    std::vector<std::string> ids;
    for (const SocialUser& user : network->LocalUser()->Friends()) {
      ids.push_back(user.Id);
      users.emplace(user.Id, user);
    }
    _friends->UpdateFacebookFriends(std::move(users));
    GetFriends(ids, success, failure);
  }));
}

void MetagameFriendsClient::GetFriends(const std::vector<std::string>& socialIds, Done success,
                                       CodeCallback failure) {
  protos::GetRelationshipsArgs args;
  args.mutable_fbids()->Add(socialIds.begin(), socialIds.end());
  Ask(
      _queue, Routes::GetRelationships, args,
      [friends = _friends, success = std::move(success)](const protos::GetRelationshipsResponse& answer) {
        friends->UpdateCache(answer);
        if (success) success();
      },
      WithCode(std::move(failure)));
}

void MetagameFriendsClient::GetTag(std::function<void(const std::string&)> success, CodeCallback failure) {
  Ask(
      _queue, Routes::CreateFriendTag, Parameter(),
      [success = std::move(success)](const protos::CreateFriendTagResponse& answer) {
        if (success) success(answer.tag());
      },
      WithCode(std::move(failure)));
}

void MetagameFriendsClient::InviteFriendByTag(const std::string& tag,
                                              std::function<void(const protos::FriendProfile&)> success,
                                              CodeCallback failure) {
  protos::UseFriendTagArgs args;
  args.set_tag(tag);
  Ask(_queue, Routes::UseFriendTag, args,
      _lifetime.Bind([this, success = std::move(success)](const protos::FriendProfile& player) {
        GetFriends();
        if (success) success(player);
      }),
      WithCode(std::move(failure)));
}

template <class Route, class Args>
void MetagameFriendsClient::AnswerRequest(const Route& route, const std::string& playerId, const Args& args,
                                          Done success, CodeCallback failure) {
  _answering.insert(playerId);
  Ask(_queue, route, args, _lifetime.Bind([this, playerId, success = std::move(success)](const auto&) {
    _answering.erase(playerId);
    if (success) success();
  }),
      _lifetime.Bind([this, playerId, failure = std::move(failure)](const QuentaError& error) {
        // Keep the id if the error has no code: the request is sent again.
        if (!error.Code.empty()) _answering.erase(playerId);
        if (failure) failure(error.Code);
      }));
}

void MetagameFriendsClient::AcceptFriendRequest(const std::string& requestorId, Done success,
                                                CodeCallback failure) {
  protos::AcceptFriendRequestArgs args;
  args.set_requestorid(requestorId);
  AnswerRequest(
      Routes::AcceptFriendRequest, requestorId, args,
      [this, success = std::move(success)] {
        GetFriends();
        if (success) success();
      },
      std::move(failure));
}

void MetagameFriendsClient::DeleteRelationship(const std::string& playerId, Done success,
                                               CodeCallback failure) {
  protos::DeleteRelationshipArgs args;
  args.set_requesteeid(playerId);
  AnswerRequest(Routes::DeleteRelationship, playerId, args, std::move(success), std::move(failure));
}

}  // namespace Skelder
