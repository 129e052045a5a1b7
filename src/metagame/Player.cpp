#include "metagame/Player.h"

namespace Skelder {

Player::Player(Preferences& preferences, std::string env)
    : _preferences(preferences),
      _env(std::move(env)),
      _accessToken(preferences.GetString(_env + "_accessToken")),
      _publicId(preferences.GetString(_env + "_publicId")) {}

void Player::Save(const std::string& accessToken, const std::string& publicId) {
  _accessToken = accessToken;
  _publicId = publicId;
  _preferences.SetString(_env + "_accessToken", accessToken);
  _preferences.SetString(_env + "_publicId", publicId);
  _preferences.Save();
}

}  // namespace Skelder
