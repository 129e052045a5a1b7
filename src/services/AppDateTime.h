#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/Singleton.h"
#include "engine/Preferences.h"
#include "engine/Signal.h"
#include "engine/http/HttpClient.h"
#include "services/DateTime.h"
#include "services/DeviceInfoRetriever.h"
#include "services/NtpClock.h"

namespace Skelder {

// Asks a web address that answers with the seconds since 1970.
class HTTPClock {
public:
  HTTPClock(HttpClient& http, std::string serverUrl) : _http(http), _serverUrl(std::move(serverUrl)) {}

  void Sync();

  bool Ready = false;
  DateTime ServerTime;
  std::function<void()> OnReady;

private:
  HttpClient& _http;
  const std::string _serverUrl;
  Lifetime _lifetime;
};

// Notices that the device's clock was set, or the device booted, since the clock was last known to be right.
class DateChangedDetector {
public:
  DateChangedDetector(Preferences& preferences, DeviceInfoRetriever& device);
  bool IsDateSameSinceLastValidation();
  void ValidateDate();
  DateTime GetUtcBootTime();

private:
  Preferences& _preferences;
  DeviceInfoRetriever& _device;
  std::optional<DateTime> _lastTrustableBootTime;
};

// Where the app's clock takes the time from. A service of the world; without it the public servers are asked.
struct TimeServers {
  NtpClock::Setup Ntp = NtpClock::PublicServers();
  std::string HttpUrl;  // empty: none
};

// The time as the player can't move it: the device's, corrected by a time server's. While the device's clock
// has been set since, it stands still at the last time that was right.
//
// Needs the world's Preferences, DeviceInfoRetriever and HttpClient.
class AppDateTime : public Vorn::AutoCreateManager<AppDateTime>, public IFrameObserver {
public:
  // Made on first use. When the app is quitting, the device's time.
  static DateTime UtcNow(World& world);
  DateTime GetUtcNow();

  bool Validated() const { return _validated; }
  Signal<bool> OnValidationChanged;

  DateTime LastValidTime();

  void OnApplicationPause(bool paused);

protected:
  void Awake() override;
  void Start() override;
  void OnFrame() override;

private:
  static DateTime DeviceNow(World& world);
  void SetValidated(bool validated);
  void SetLastValidTime(DateTime time);
  void SaveLastValidTime();
  void CheckTime();
  void SyncClock();
  void TakeTime(DateTime serverTime);

  Preferences* _preferences = nullptr;
  std::optional<NtpClock> _ntpClock;
  std::optional<HTTPClock> _httpClock;
  std::optional<DateChangedDetector> _dateChangedDetector;
  TimeSpan _serverOffset{};
  bool _waitingClock = false;
  bool _validated = false;
  std::optional<DateTime> _latestValidTime;
};

}  // namespace Skelder
