#pragma once

#include <cstdint>
#include <string>

namespace Skelder {

// Asks the system about the device. One in each world; tests put their own answers in its place.
class DeviceInfoRetriever {
public:
  virtual ~DeviceInfoRetriever() = default;

  virtual std::string GetDeviceModel();
  virtual std::string GetSystemVersion();
  // Milliseconds since 1970 (UTC) of the last boot by the device's clock: moves when that clock is set.
  virtual int64_t GetSystemBootTime();
  // "BR" and "pt" for a device set to Portuguese as in Brazil; empty when it names none.
  virtual std::string GetRegionCode();
  virtual std::string GetLanguageCode();
  virtual std::string GetRegionTimezone();
};

// Both parts of a locale's name: "pt_BR.UTF-8" is pt and BR, "C" neither.
struct LocaleName {
  std::string Language, Region;
  static LocaleName Parse(const std::string& name);
};

}  // namespace Skelder
