/*
 * Reads the users of a development network from a JSON file and plays a social network with them.
 * DevelopmentSocialNetwork keeps only the id of the logged-in user in the preferences, and looks
 * the user up in the file's data for each question. LogIn and LogOut change that id, on which
 * tokens and friends then depend.
 */
#include "services/SocialNetworkFile.h"

#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "engine/Json.h"
#include "engine/WholeFile.h"

namespace Skelder {

namespace {
constexpr const char* LoginKey = "DevelopmentSocialNetwork.User";
}

SocialNetworkFile SocialNetworkFile::Read(const std::string& path) {
  // FromEnvironment relies on this when no file is named: the network then has no users, and LogIn
  // fails.
  if (path.empty()) return {};
  const auto text = ReadWholeFile(path);
  if (!text) throw std::runtime_error(path + ": the social network's users can't be read");
  return LoadJson<SocialNetworkFile>(*text, path);
}

// The pointer leads into Users and is valid only while that list stays unchanged. Of users with
// the same id, the first is found.
const SocialNetworkFile::User* SocialNetworkFile::Find(const std::string& id) const {
  const auto found = std::ranges::find(Users, id, &User::Id);
  return found == Users.end() ? nullptr : &*found;
}

const SocialNetworkFile::User* SocialNetworkFile::Check(const std::string& id,
                                                        const std::string& token) const {
  const User* user = Find(id);
  // An empty token never matches, not even for a user whose token in the file is empty.
  return user && !token.empty() && user->Token == token ? user : nullptr;
}

DevelopmentSocialNetwork DevelopmentSocialNetwork::FromEnvironment(Preferences& preferences) {
  const auto value = [](const char* variable) {
    const char* text = std::getenv(variable);
    // A std::string can't be made from null, so an unset variable counts as an empty one.
    return std::string(text ? text : "");
  };
  return {preferences, SocialNetworkFile::Read(value("SKELDER_SOCIAL_NETWORK")),
          value("SKELDER_SOCIAL_USER")};
}

const SocialNetworkFile::User* DevelopmentSocialNetwork::LoggedIn() const {
  // A remembered user who is no longer in the file counts as logged out.
  return _network.Find(_preferences.GetString(LoginKey));
}

ISocialNetwork::AccessToken DevelopmentSocialNetwork::CurrentAccessToken() const {
  const auto* user = LoggedIn();
  return user ? AccessToken{user->Token, user->Id} : AccessToken();
}

void DevelopmentSocialNetwork::LogIn(const std::vector<std::string>&,
                                     std::function<void(const std::optional<LoginResult>&)> done) {
  // A failed login leaves an earlier one as it was.
  if (!_network.Find(_user)) return done(LoginResult{"SKELDER_SOCIAL_USER names no user of the network"});
  _preferences.SetString(LoginKey, _user);
  _preferences.Save();
  // Comes after the login is stored, because FacebookLocalUser asks IsLoggedIn in this callback.
  done(LoginResult());
}

void DevelopmentSocialNetwork::LogOut() {
  _preferences.DeleteKey(LoginKey);
  _preferences.Save();
}

void DevelopmentSocialNetwork::Get(const std::string& query,
                                   std::function<void(const std::string&, const std::string&)> done) {
  const auto* user = LoggedIn();
  // Only the start is compared, so "me/friends?limit=1000" matches and its limit has no effect.
  if (!user || !query.starts_with("me/friends")) return done("unknown: " + query, "");
  // Made an array at once, so that a user without friends gets {"data":[]} and not null.
  auto data = nlohmann::json::array();
  for (const std::string& id : user->Friends)
    if (const auto* other = _network.Find(id)) data.push_back({{"id", other->Id}, {"name", other->Name}});
  done("", nlohmann::json{{"data", data}}.dump());
}

}  // namespace Skelder
