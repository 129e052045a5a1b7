#pragma once

#include <string>

#include "engine/Fields.h"
#include "services/PlatformLibraries.h"

namespace Skelder::Vorn {

// The game's token at the attribution library: config/AdjustData.json
struct AdjustData {
  std::string AndroidToken;
  static constexpr auto Fields = FieldList(Field("AndroidToken", &AdjustData::AndroidToken));
};

// Starts the library that finds out which advertisement has led a player to the game. There is no such
// library on desktops.
inline void StartAttribution(const PlatformLibraries& libraries, const AdjustData& settings) {
  constexpr const char* AndroidAttribution = "AndroidAttribution";
  libraries.Call(AndroidAttribution, "SetLogLevel", "suppress");
  libraries.Call(AndroidAttribution, "Start", settings.AndroidToken, "production");
}

}  // namespace Skelder::Vorn
