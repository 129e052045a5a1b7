#pragma once

#include <cstdint>

#include "engine/Clock.h"

namespace Skelder {

// The backend's time in Unix seconds: the time at the last login, plus the time that has passed on the device
// since then.
class SafeClock {
public:
  SafeClock(const Clock& device, int64_t serverTimestamp) : _device(device) {
    SetServerTimestamp(serverTimestamp);
  }

  void SetServerTimestamp(int64_t serverTimestamp) {
    _safeTimestamp = serverTimestamp;
    _systemTimestamp = DeviceSeconds();
  }
  int64_t Now() const { return DeviceSeconds() - TimeOffset(); }
  int64_t TimeOffset() const { return _systemTimestamp - _safeTimestamp; }

private:
  int64_t DeviceSeconds() const { return _device.UtcMilliseconds() / 1000; }

  const Clock& _device;
  int64_t _safeTimestamp = 0;
  int64_t _systemTimestamp = 0;
};

}  // namespace Skelder
