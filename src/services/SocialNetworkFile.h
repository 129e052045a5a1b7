#pragma once

#include "engine/Fields.h"
#include "engine/Preferences.h"
#include "services/SocialPlatform.h"

namespace Skelder {

// A social network for development: a file of its users, which the game and the backend both read.
//   {"Users": [{"Id": "ada", "Name": "Ada", "Token": "...", "Friends": ["bob"]}, ...]}
struct SocialNetworkFile {
  struct User {
    std::string Id, Name;
    std::string Token;  // the login that the user's device has
    std::vector<std::string> Friends;
    static constexpr auto Fields = FieldList(Field("Id", &User::Id), Field("Name", &User::Name),
                                             Field("Token", &User::Token), Field("Friends", &User::Friends));
  };
  std::vector<User> Users;
  static constexpr auto Fields = FieldList(Field("Users", &SocialNetworkFile::Users));

  // Without a path, there are no users. Throws if the file can't be read.
  static SocialNetworkFile Read(const std::string& path);
  const User* Find(const std::string& id) const;
  // Null if the token isn't this user's.
  const User* Check(const std::string& id, const std::string& token) const;
};

// The social network on a development device. SKELDER_SOCIAL_NETWORK names the file, SKELDER_SOCIAL_USER the
// user who logs in.
class DevelopmentSocialNetwork final : public ISocialNetwork {
public:
  DevelopmentSocialNetwork(Preferences& preferences, SocialNetworkFile network, std::string user)
      : _preferences(preferences), _network(std::move(network)), _user(std::move(user)) {}
  static DevelopmentSocialNetwork FromEnvironment(Preferences& preferences);

  bool IsLoggedIn() const override { return LoggedIn() != nullptr; }
  AccessToken CurrentAccessToken() const override;
  void LogIn(const std::vector<std::string>& permissions,
             std::function<void(const std::optional<LoginResult>&)> done) override;
  void LogOut() override;
  void Get(const std::string& query,
           std::function<void(const std::string&, const std::string&)> done) override;

private:
  const SocialNetworkFile::User* LoggedIn() const;

  Preferences& _preferences;  // remembers the login
  const SocialNetworkFile _network;
  const std::string _user;
};

}  // namespace Skelder
