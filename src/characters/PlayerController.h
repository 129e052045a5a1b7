#pragma once

#include "characters/PlayerProfile.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Contains the player's profile. The server sets it and sends it to the clients.
class PlayerController final : public GameNetworkBehaviour {
public:
  const Skelder::PlayerProfile& PlayerProfile() const { return _playerProfile; }
  bool IsBot() const { return _isBot; }  // only known on the server
  bool IsGuard() const;

  // Server
  void Setup(Skelder::PlayerProfile profile, bool isBot);
  void UpdateTeamId(const std::string& teamId);

protected:
  void StartClientCallback() override;

private:
  void OnChangeProfileData(const ProfileDataStruct& data) { _playerProfile = Skelder::PlayerProfile(data); }

  Synced<ProfileDataStruct> _playerProfileData{this, &PlayerController::OnChangeProfileData};
  Skelder::PlayerProfile _playerProfile;
  bool _isBot = false;
};

}  // namespace Skelder
