#pragma once

#include <string>

#include "engine/Preferences.h"

namespace Skelder {

// While there is no account, one of these markers is stored instead of an access token. They are not secret.
namespace AccountMarkers {
// The first run isn't finished, and its progress is on the device
inline constexpr const char* Offline = "Hfqkn-Llsbg";
// The first run is finished, and the next login creates an account with its progress
inline constexpr const char* ToHandOver = "Avvb-Datkf";
}  // namespace AccountMarkers

// The account that is stored on the device. Each backend has its own; `env` is the name of its host. Never
// log the access token.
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
  bool IsStored() const { return _preferences.IsStored(_env + "_accessToken"); }

  // The key for the progress of the first run.
  std::string LocalPlayerKey() const { return _env + "local-player"; }
  Preferences& Store() const { return _preferences; }

private:
  Preferences& _preferences;
  const std::string _env;
  std::string _accessToken;
  std::string _publicId;
};

}  // namespace Skelder
