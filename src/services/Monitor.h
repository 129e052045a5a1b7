#pragma once

#include <string>

#include "services/PlatformLibraries.h"

namespace Skelder {

// Reports technical events of one module, such as a failed download, through the device's monitoring library.
class Monitor {
public:
  static constexpr const char* AndroidMonitoring = "AndroidMonitoring";

  // The default parameters are sent with every event. An event's own parameters have precedence.
  Monitor(PlatformLibraries& libraries, std::string id, TextMap defaultParameters = {})
      : _libraries(libraries), _id(std::move(id)), _defaultParameters(std::move(defaultParameters)) {}

  // The event "request" of the monitor "SecureNetworking" is reported as "SecureNetworking.request".
  void LogEvent(const std::string& eventId, const TextMap& parameters = {}) const {
    TextMap all = parameters;
    all.insert(_defaultParameters.begin(), _defaultParameters.end());
    _libraries.CallOnce(AndroidMonitoring, "Init", CurrentActivity());
    _libraries.Call(AndroidMonitoring, "send", _id + "." + eventId, std::move(all));
  }

private:
  PlatformLibraries& _libraries;
  const std::string _id;
  const TextMap _defaultParameters;
};

}  // namespace Skelder
