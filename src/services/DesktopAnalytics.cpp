#include "services/DesktopAnalytics.h"

#include <nlohmann/json.hpp>

#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Uuid.h"
#include "services/AnalyticsLoggers.h"
#include "services/DateTime.h"
#include "services/Monitor.h"

namespace Skelder {

namespace {

// The id of this installation, stored with the player's other preferences
constexpr const char* FirstInstallId = "Analytics.FirstInstallId";
constexpr const char* FirstInstallVersion = "Analytics.FirstInstallAppVersion";
constexpr const char* ActivationDate = "Analytics.ActivationDate";
constexpr const char* SessionCount = "Analytics.SessionCount";
constexpr const char* ToldOnce = "Analytics.Told.";

// "2024-05-01T13:45:00.123Z", by the device's own clock
std::string DeviceTime(const Clock& clock) {
  constexpr size_t toMilliseconds = 23;
  const DateTime now{std::chrono::milliseconds(clock.UtcMilliseconds())};
  return ToText(now).substr(0, toMilliseconds) + "Z";
}

}  // namespace

DesktopAnalytics::DesktopAnalytics(const Clock& clock, PlatformLibraries& libraries, Preferences& preferences,
                                   EventFile& events, const std::string& buildNumber)
    : _clock(clock), _preferences(preferences), _events(events) {
  StartSession(buildNumber);
  AddAnalytics(libraries);
  libraries.Add(Monitor::AndroidMonitoring, "Init", [](CurrentActivity) {});
  libraries.Add(Monitor::AndroidMonitoring, "send",
                [this](const std::string& event, const TextMap& parameters) { Write(event, parameters); });
}

void DesktopAnalytics::StartSession(const std::string& buildNumber) {
  if (!_preferences.HasKey(FirstInstallId)) {
    _preferences.SetString(FirstInstallId, NewUuid());
    _preferences.SetString(FirstInstallVersion, buildNumber);
    _preferences.SetString(ActivationDate, DeviceTime(_clock));
  }
  _preferences.SetInt(SessionCount, _preferences.GetInt(SessionCount) + 1);
  _preferences.Save();
  _ownHeader = {{"FirstInstallId", _preferences.GetString(FirstInstallId)}, {"BuildNumber", buildNumber}};
  _header = _ownHeader;
}

void DesktopAnalytics::AddAnalytics(PlatformLibraries& libraries) {
  const auto add = [&](const char* method, auto call) {
    libraries.Add(Vorn::MarvikAnalyticsLogger::AndroidAnalytics, method, std::move(call));
  };
  add("Init", [](CurrentActivity, const std::string&, bool) {});
  add("LogEvent", [this](const std::string& event, const TextMap& parameters, bool timed) {
    if (!timed || !IsRepeated(event)) Write(event, parameters);
  });
  add("SetHeader", [this](const TextMap& header) {
    _header = header;
    _header.insert(_ownHeader.begin(), _ownHeader.end());
  });
  add("IsFirstRun", [this] { return _preferences.GetInt(SessionCount) == 1; });
  add("GetActivationDate", [this] { return _preferences.GetString(ActivationDate); });
  add("IsReinstall", [] { return false; });  // A desktop keeps nothing of a game that was removed.
  add("GetSessionCount", [this] { return int64_t{_preferences.GetInt(SessionCount)}; });
  add("GetFirstInstallId", [this] { return _preferences.GetString(FirstInstallId); });
  add("GetFirstInstallAppVersion",
      [this] { return int64_t{std::atoi(_preferences.GetString(FirstInstallVersion).c_str())}; });
}

bool DesktopAnalytics::IsRepeated(const std::string& event) {
  const std::string key = ToldOnce + event;
  if (_preferences.HasKey(key)) return true;
  _preferences.SetInt(key, 1);
  return false;
}

void DesktopAnalytics::Write(const std::string& event, TextMap parameters) {
  // A parameter can be a server's long error page, which would fill the file, so that other events are lost.
  constexpr size_t longest = 10'000;
  for (auto& [name, text] : parameters)
    if (text.size() > longest) text.resize(longest);
  const nlohmann::ordered_json line{{"id", NewUuid()},
                                    {"time", DeviceTime(_clock)},
                                    {"event", event},
                                    {"header", _header},
                                    {"parameters", parameters}};
  // A name with broken encoding must not cost the event.
  _events.Add(line.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace));
}

}  // namespace Skelder
