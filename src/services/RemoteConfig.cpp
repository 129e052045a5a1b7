#include "services/RemoteConfig.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/http/HttpClient.h"

namespace Skelder {

namespace {
constexpr const char* CacheData = "RemoteConfig.CacheData";
}

RemoteConfig::RemoteConfig(Preferences& preferences) : _preferences(preferences) {
  Read(preferences.GetString(CacheData));
}

void RemoteConfig::Download(HttpClient& http, const std::string& url) {
  http.Get(url, _lifetime.Bind([this](const HttpAnswer& answer) {
    if (answer.IsError()) return LogWarning("The remote configuration stays as it was: " + answer.Error);
    Read(answer.Body);
    _preferences.SetString(CacheData, answer.Body);
    _preferences.Save();
  }));
}

void RemoteConfig::Read(const std::string& document) {
  const auto json = nlohmann::json::parse(document, nullptr, false);
  const auto region = nlohmann::json::json_pointer("/GameConfig/RegionOverride");
  const bool isSet = json.is_object() && json.contains(region) && json[region].is_string();
  Config.RegionOverride = isSet ? json[region].get<std::string>() : "";
}

}  // namespace Skelder
