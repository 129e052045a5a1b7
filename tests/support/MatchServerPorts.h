#pragma once

#include <cstdint>
#include <unistd.h>

namespace Skelder {

// The ports of a match server that a test starts. Each test process has its own ones. They are lower than
// those that the system gives to connections, because these could be taken at any moment.
struct MatchServerPorts {
  static inline const auto Port = static_cast<uint16_t>(10000 + getpid() % 10000);
  static inline const auto ClusterPort = static_cast<uint16_t>(Port + 10000);
};

}  // namespace Skelder
