#pragma once

#include <string>

#include "engine/Fields.h"
#include "services/RemoteConfigModule.h"

namespace Skelder {

// Settings that operators make for all players of the game.
class RemoteConfig {
public:
  struct GameConfig {
    // The region in which all players look for matches; empty for each player's own region
    std::string RegionOverride;
    static constexpr auto Fields = FieldList(Field("RegionOverride", &GameConfig::RegionOverride));
  };

  explicit RemoteConfig(Vorn::RemoteConfig& module)
      : _downloaded(module.DownloadFinished.Connect([this, &module] {
          Reload(module);
          Loaded();
        })) {
    Reload(module);
  }

  GameConfig Config;
  Signal<> Loaded;

private:
  void Reload(Vorn::RemoteConfig& module) { Config = module.Get("GameConfig", Config); }

  Connection _downloaded;
};

}  // namespace Skelder
