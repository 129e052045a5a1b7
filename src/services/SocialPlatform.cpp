/*
 * Keeps the local user's id and friends in step with an ISocialNetwork. Authenticate logs in if
 * necessary and then takes over the id, and LoadFriends asks the network for JSON, which
 * ReadFriends turns into the list. Both answer through callbacks that use this object, so it has
 * to live until they have run.
 */
#include "services/SocialPlatform.h"

#include "engine/Json.h"
#include "engine/Log.h"

namespace Skelder {

// The network may already have a user logged in, whose id is taken over here.
FacebookLocalUser::FacebookLocalUser(ISocialNetwork& network)
    : _network(network), _id(network.CurrentAccessToken().UserId) {}

void FacebookLocalUser::Authenticate(std::function<void(bool, const std::string&)> done) {
  const auto succeed = [this, done](const std::string& message) {
    // Set before the callback, so that Id() is already right within it.
    _id = _network.CurrentAccessToken().UserId;
    done(true, message);
  };
  if (_network.IsLoggedIn()) return succeed("already authenticated");
  _network.LogIn({"public_profile", "user_friends"},
                 [this, done, succeed](const std::optional<ISocialNetwork::LoginResult>& result) {
                   // The network's own state decides, and the result only explains a failure:
                   // without an error it counts as cancelled, and a missing result is passed on as
                   // "error".
                   if (_network.IsLoggedIn()) {
                     LogInfo("Successfully logged to Facebook");
                     succeed("authenticated");
                   } else if (result && result->Error.empty()) {
                     LogInfo("Cancelled log in to Facebook");
                     done(false, "cancelled");
                   } else {
                     const std::string error = result ? result->Error : "";
                     LogWarning("Failure when logging to Facebook - msg: " + error);
                     done(false, result ? error : "error");
                   }
                 });
}

void FacebookLocalUser::LoadFriends(std::function<void(bool)> done) {
  _network.Get("me/friends?limit=1000", [this, done](const std::string& error, const std::string& answer) {
    done(error.empty() && ReadFriends(answer));
  });
}

bool FacebookLocalUser::ReadFriends(const std::string& answer) {
  try {
    const auto document = JsonDocument::Parse(answer, "the social network's friends");
    if (document.Root().Find("error")) return false;
    const JsonValue data = document.Root().Need("data");
    // Collected apart and moved into place only when each entry was readable, so a bad answer
    // leaves the earlier friends.
    std::vector<SocialUser> friends;
    for (size_t i = 0; i < data.Size(); i++) {
      const std::string id = data.At(i).Need("id").AsString();
      // The user's own id may be in the list, but is not marked as a friend.
      friends.push_back({id, data.At(i).Need("name").AsString(), id != _id});
    }
    _friends = std::move(friends);
    return true;
  } catch (const ContentError& problem) {
    LogWarning(problem.what());
    return false;
  }
}

}  // namespace Skelder
