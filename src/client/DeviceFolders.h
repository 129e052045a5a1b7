#pragma once

#include <cstdlib>
#include <string>

namespace Skelder {

// Where the game stores its files on the player's device.
struct DeviceFolders {
  std::string Data;   // kept
  std::string Cache;  // can be deleted at any time

  static DeviceFolders FromEnvironment() {
    const auto folder = [](const char* variable, const char* inHome) {
      const char* set = std::getenv(variable);
      const char* home = std::getenv("HOME");
      return (set && *set ? std::string(set) : std::string(home ? home : ".") + inHome) + "/skelder";
    };
    return {folder("XDG_DATA_HOME", "/.local/share"), folder("XDG_CACHE_HOME", "/.cache")};
  }
};

}  // namespace Skelder
