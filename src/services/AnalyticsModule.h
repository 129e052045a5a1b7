#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Fields.h"
#include "services/AnalyticsLoggers.h"
#include "services/DateTime.h"
#include "services/Monitor.h"

namespace Skelder {

class Preferences;
class World;

namespace Vorn {

class PlayerProfile;

struct AnalyticsLogger {
  std::string Logger;  // the name of the logger's class
  bool Enable = false;
  static constexpr auto Fields =
      FieldList(Field("Logger", &AnalyticsLogger::Logger), Field("Enable", &AnalyticsLogger::Enable));
};

// The module's settings: config/AnalyticsData.json
struct AnalyticsData {
  std::string AndroidKey;  // this game's key at the analytics library
  std::vector<AnalyticsLogger> AvailableAnalyticsLoggers;
  static constexpr auto Fields =
      FieldList(Field("AndroidKey", &AnalyticsData::AndroidKey),
                Field("AvailableAnalyticsLoggers", &AnalyticsData::AvailableAnalyticsLoggers));
};

// Takes all analytics events of the game and hands each of them to all loggers that the settings enable. Each
// world has one.
class Analytics {
public:
  Analytics(World& world, PlatformLibraries& libraries, Preferences& preferences, PlayerProfile& player);

  // Makes the loggers, only on the first call. Events before that are dropped.
  void Initialize(const AnalyticsData& settings);
  // Puts the player's id into the header of all events, and reports a new build.
  void Start(const std::string& buildNumber);
  void OnApplicationPause(bool paused);

  // If a logger fails, that is logged, and the other loggers still get the event.
  void LogEvent(const std::string& eventId, const EventParameters* parameters = nullptr,
                bool oneTime = false);
  void LogMonitorEvent(const std::string& eventId, const TextMap& parameters) const {
    _monitor.LogEvent(eventId, parameters);
  }
  void SetHeaderModifier(const std::string& key, const std::string& value);
  // A second logger of the same class is dropped.
  void AddLogger(std::unique_ptr<IAnalyticsLogger> logger);

  // What the analytics library knows of this installation. Without the library these return "", 0 or false.
  std::string AdId() const { return Ask(&IMarvik::AdId); }
  std::string ActivationDate() const { return Ask(&IMarvik::ActivationDate); }
  bool IsFirstSession() const { return Ask(&IMarvik::IsFirstSession); }
  bool IsReinstall() const { return Ask(&IMarvik::IsReinstall); }
  int64_t SessionCount() const { return Ask(&IMarvik::NumSessions); }
  std::string FirstInstallId() const { return Ask(&IMarvik::FirstInstallId); }
  std::string FirstInstallAppVersion() const { return Ask(&IMarvik::FirstInstallAppVersion); }

  // When the player last left the game. Returns the present time if that never happened.
  DateTime LastSession() const;

private:
  void UpdatePlayerId();
  template <class Answer>
  Answer Ask(Answer (IMarvik::*question)() const) const {
    return _marvik ? (_marvik->*question)() : Answer();
  }

  World& _world;
  PlatformLibraries& _libraries;
  Preferences& _preferences;
  PlayerProfile& _player;
  std::vector<std::unique_ptr<IAnalyticsLogger>> _loggers;
  IMarvik* _marvik = nullptr;
  const Monitor _monitor;
  Connection _playerIdChanged;
};

}  // namespace Vorn
}  // namespace Skelder
