#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Skelder {

// A user of a social network.
struct SocialUser {
  std::string Id, UserName;
  bool IsFriend = false;
};

// The software of a social network on the device.
class ISocialNetwork {
public:
  struct AccessToken {
    std::string Text, UserId;
  };
  struct LoginResult {
    std::string Error;
    bool Cancelled = false;
  };
  virtual ~ISocialNetwork() = default;

  virtual bool IsLoggedIn() const = 0;
  virtual AccessToken CurrentAccessToken() const = 0;  // empty if nobody is logged in
  virtual void LogIn(const std::vector<std::string>& permissions,
                     std::function<void(const std::optional<LoginResult>&)> done) = 0;
  virtual void LogOut() = 0;
  // Sends a request to the network's web interface. The answer is JSON.
  virtual void Get(const std::string& query,
                   std::function<void(const std::string& error, const std::string& answer)> done) = 0;
};

// The user who is logged in on this device. There may be none.
class FacebookLocalUser {
public:
  explicit FacebookLocalUser(ISocialNetwork& network);

  bool Authenticated() const { return _network.IsLoggedIn(); }
  const std::string& Id() const { return _id; }
  const std::string& UserName() const { return _userName; }
  void Authenticate(std::function<void(bool success, const std::string& message)> done);
  // Loads up to a thousand friends. If that fails, the earlier ones stay.
  void LoadFriends(std::function<void(bool success)> done);
  const std::vector<SocialUser>& Friends() const { return _friends; }

private:
  bool ReadFriends(const std::string& answer);

  ISocialNetwork& _network;
  std::string _id, _userName;
  std::vector<SocialUser> _friends;
};

// A network that the player's account can be linked to.
class SocialPlatform {
public:
  virtual ~SocialPlatform() = default;
  virtual FacebookLocalUser* LocalUser() = 0;  // null if there is no user
  // The token proves to the backend which user this is.
  virtual void RequestToken(std::function<void(const std::string&)> done) = 0;
};

class MetagameFacebookSocialPlatform final : public SocialPlatform {
public:
  explicit MetagameFacebookSocialPlatform(ISocialNetwork& network) : _network(network), _localUser(network) {}
  FacebookLocalUser* LocalUser() override { return &_localUser; }
  void RequestToken(std::function<void(const std::string&)> done) override {
    done(_network.CurrentAccessToken().Text);
  }

private:
  ISocialNetwork& _network;
  FacebookLocalUser _localUser;
};

// Exists only on devices of another maker. Here it has no user and an empty token.
class MetagameGameCenterSocialPlatform final : public SocialPlatform {
public:
  FacebookLocalUser* LocalUser() override { return nullptr; }
  void RequestToken(std::function<void(const std::string&)> done) override { done(""); }
};

}  // namespace Skelder
