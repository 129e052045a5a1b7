#include "metagame/SyncPlayer.h"

#include <nlohmann/json.hpp>

#include "engine/Json.h"
#include "engine/Log.h"

namespace Skelder {

std::optional<SyncPlayer> SyncPlayer::Load(const Preferences& preferences, const std::string& key) {
  const std::string text = preferences.GetString(key);
  std::optional<SyncPlayer> player;
  if (!text.empty()) Guarded([&] { player = LoadJson<SyncPlayer>(text, "the first run's progress"); });
  return player;
}

void SyncPlayer::Write(Preferences& preferences, const std::string& key) const {
  nlohmann::ordered_json json;
  ForEachField(*this, [&](std::string_view name, const auto& value) { json[std::string(name)] = value; });
  preferences.SetString(key, json.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace));
}

void SyncPlayer::Save(Preferences& preferences, const std::string& key) const {
  Write(preferences, key);
  preferences.Save();
}

}  // namespace Skelder
