/*
 * Keeps the profile in two forms: the object that code reads, and the synced data made from it,
 * which clients turn back into an object.
 */
#include "characters/PlayerController.h"

namespace Skelder {

bool PlayerController::IsGuard() const {
  return _playerProfile.CharacterKey == "guard" || _playerProfile.CharacterKey == "guardfemale";
}

void PlayerController::Setup(Skelder::PlayerProfile profile, bool isBot) {
  _playerProfile = std::move(profile);
  _playerProfileData = _playerProfile.GetProfileData();
  _isBot = isBot;
}

void PlayerController::UpdateTeamId(const std::string& teamId) {
  _playerProfile.TeamId = teamId;
  // The data doesn't follow the profile by itself. Without this, clients would keep the old team.
  _playerProfileData = _playerProfile.GetProfileData();
}

void PlayerController::StartClientCallback() {
  if (!_playerProfileData->IsEmpty()) OnChangeProfileData(_playerProfileData);
}

}  // namespace Skelder
