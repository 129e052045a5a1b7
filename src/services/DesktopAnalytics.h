#pragma once

#include <string>

#include "services/EventFile.h"
#include "services/PlatformLibraries.h"

namespace Skelder {

class Clock;
class Preferences;

// Replaces a phone's libraries for analytics and monitoring. Events become lines of JSON that wait for the
// server. docs/events.md shows one.
class DesktopAnalytics {
public:
  DesktopAnalytics(const Clock& clock, PlatformLibraries& libraries, Preferences& preferences,
                   EventFile& events, const std::string& buildNumber);

private:
  void AddAnalytics(PlatformLibraries& libraries);
  // Counts this start, and remembers the first start.
  void StartSession(const std::string& buildNumber);
  void Write(const std::string& event, TextMap parameters);
  // Events that are `timed` count once per installation.
  bool IsRepeated(const std::string& event);

  const Clock& _clock;
  Preferences& _preferences;
  EventFile& _events;
  TextMap _header, _ownHeader;
};

}  // namespace Skelder
