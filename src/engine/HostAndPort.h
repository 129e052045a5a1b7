#pragma once

#include <charconv>
#include <cstdint>
#include <stdexcept>
#include <string>

namespace Skelder {

// The address of a server, written as host:port.
struct HostAndPort {
  std::string Host;
  uint16_t Port = 0;

  // Throws std::invalid_argument.
  static HostAndPort Parse(const std::string& text) {
    const size_t colon = text.rfind(':');
    HostAndPort address{text.substr(0, colon)};
    if (colon != std::string::npos) {
      const char* end = text.data() + text.size();
      const auto [read, error] = std::from_chars(text.data() + colon + 1, end, address.Port);
      if (error == std::errc() && read == end && !address.Host.empty()) return address;
    }
    throw std::invalid_argument("expected HOST:PORT instead of \"" + text + "\"");
  }
};

}  // namespace Skelder
