#pragma once

#include <string>

#include "engine/Fields.h"
#include "engine/Lifetime.h"

namespace Skelder {

class HttpClient;
class Preferences;

// Settings that an operator changes for all players, without a new version of the game. They are fetched at
// each start; until they are there, and when none come, the last ones hold.
class RemoteConfig {
public:
  struct GameConfig {
    std::string RegionOverride;  // where everybody looks for matches; empty for the player's own region
    static constexpr auto Fields = FieldList(Field("RegionOverride", &GameConfig::RegionOverride));
  };

  explicit RemoteConfig(Preferences& preferences);
  // The document is JSON, with "GameConfig" as one of its sections.
  void Download(HttpClient& http, const std::string& url);

  GameConfig Config;

private:
  void Read(const std::string& document);

  Preferences& _preferences;
  Lifetime _lifetime;
};

}  // namespace Skelder
