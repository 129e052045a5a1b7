#pragma once

#include <cstdint>
#include <string>

namespace Skelder {

// Asks the operating system about the device. Each world has one; tests replace it.
class DeviceInfoRetriever {
public:
  virtual ~DeviceInfoRetriever() = default;

  virtual std::string GetDeviceModel();
  virtual std::string GetSystemVersion();
  // When the device last booted, in milliseconds since 1970 (UTC), by the device's clock. The value changes
  // when that clock is set.
  virtual int64_t GetSystemBootTime();
  // "BR" and "pt" for a device set to Brazilian Portuguese. Both are empty if the device has no language set.
  virtual std::string GetRegionCode();
  virtual std::string GetLanguageCode();
  virtual std::string GetRegionTimezone();
};

// Both parts of a locale's name: "pt_BR.UTF-8" is "pt" and "BR". "C" has neither.
struct LocaleName {
  std::string Language, Region;
  static LocaleName Parse(const std::string& name);
};

}  // namespace Skelder
