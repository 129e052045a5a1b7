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

// A social network's own software on the device.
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
  virtual AccessToken CurrentAccessToken() const = 0;  // empty while nobody is logged in
  virtual void LogIn(const std::vector<std::string>& permissions,
                     std::function<void(const std::optional<LoginResult>&)> done) = 0;
  virtual void LogOut() = 0;
  // Asks the network's web interface; the answer is JSON.
  virtual void Get(const std::string& query,
                   std::function<void(const std::string& error, const std::string& answer)> done) = 0;
};

// The user who is logged in on this device, or may be.
class FacebookLocalUser {
public:
  explicit FacebookLocalUser(ISocialNetwork& network);

  bool Authenticated() const { return _network.IsLoggedIn(); }
  const std::string& Id() const { return _id; }
  const std::string& UserName() const { return _userName; }
  void Authenticate(std::function<void(bool success, const std::string& message)> done);
  // Up to a thousand; after a failure the earlier ones stay.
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
  virtual FacebookLocalUser* LocalUser() = 0;  // may be none
  // The token proves to the backend who the user is.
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

// Only devices of another maker have it: here it has no user and an empty token.
class MetagameGameCenterSocialPlatform final : public SocialPlatform {
public:
  FacebookLocalUser* LocalUser() override { return nullptr; }
  void RequestToken(std::function<void(const std::string&)> done) override { done(""); }
};

}  // namespace Skelder
