#include "bots/BotConfigObject.h"

namespace Skelder {

void BotProfileObject::ReadFrom(const JsonValue& json) {
  if (auto values = json.Find("DefaultConfig")) ReadJson(*values, DefaultConfig);
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "DefaultConfig") return;
    if (key != "ConfigByCharacter") JsonDetail::FailUnknownKey(json, key, "DefaultConfig, ConfigByCharacter");
    value.ForEachMember([&](const std::string& character, const JsonValue& own) {
      ConfigByCharacter.push_back({character, DefaultConfig});
      ReadJson(own, ConfigByCharacter.back().Config);
    });
  });
}

}  // namespace Skelder
