#pragma once

#include <string>

#include "engine/Preferences.h"
#include "engine/Signal.h"

namespace Skelder::Vorn {

// The player's id for the service modules, which is kept between runs. Each world has one.
class PlayerProfile {
public:
  explicit PlayerProfile(Preferences& preferences) : _preferences(preferences) {}

  const std::string& PlayerId() {
    if (_playerId.empty()) _playerId = _preferences.GetString(Key);
    return _playerId;
  }
  // An empty id is ignored.
  void SetPlayerId(const std::string& id) {
    if (id.empty() || id == PlayerId()) return;
    _playerId = id;
    _preferences.SetString(Key, id);
    _preferences.Save();
    PlayerIdChanged();
  }
  Signal<> PlayerIdChanged;

private:
  static constexpr const char* Key = "Vorn.Core.PlayerProfile.PlayerId";
  Preferences& _preferences;
  std::string _playerId;
};

}  // namespace Skelder::Vorn
