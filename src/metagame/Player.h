#pragma once

#include <string>

#include "engine/Preferences.h"

namespace Skelder {

// These stand in the place of an access token before there is an account. They are no credentials.
namespace AccountMarkers {
inline constexpr const char* Offline = "Hfqkn-Llsbg";    // the first run goes on, on the device
inline constexpr const char* ToHandOver = "Avvb-Datkf";  // it is done: the next login makes an account of it
}  // namespace AccountMarkers

// The account stored on the device, one for each backend: `env` is its host name. Never log the access token.
class Player {
public:
  Player(Preferences& preferences, std::string env);

  const std::string& AccessToken() const { return _accessToken; }
  const std::string& PublicId() const { return _publicId; }
  const std::string& Env() const { return _env; }
  bool HasServerAccount() const {
    return !_accessToken.empty() && _accessToken != AccountMarkers::ToHandOver;
  }
  void Save(const std::string& accessToken, const std::string& publicId);

  // Where the first run's progress is stored.
  std::string LocalPlayerKey() const { return _env + "local-player"; }
  Preferences& Store() const { return _preferences; }

private:
  Preferences& _preferences;
  const std::string _env;
  std::string _accessToken;
  std::string _publicId;
};

}  // namespace Skelder
