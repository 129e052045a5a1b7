#pragma once

#include <cstdlib>
#include <string>

namespace Skelder {

// Where the players' backend is: on this machine unless SKELDER_BACKEND names another host, and
// SKELDER_CONFIG_URL another place for its game configurations. Beside it are the services, which tell the
// game's settings and texts, unless SKELDER_SERVICES_URL names another place.
struct BackendAddress {
  std::string Host = "localhost";  // also names the account stored for it
  int Port = 3051;
  std::string ConfigUrl;  // ends in a slash; its root tells the time
  std::string ServicesUrl;

  static BackendAddress FromEnvironment() {
    const auto value = [](const char* variable, const std::string& unset) {
      const char* text = std::getenv(variable);
      return text && *text ? std::string(text) : unset;
    };
    BackendAddress address;
    address.Host = value("SKELDER_BACKEND", address.Host);
    address.ConfigUrl = value("SKELDER_CONFIG_URL", "http://" + address.Host + ":3052/");
    address.ServicesUrl = value("SKELDER_SERVICES_URL", "https://" + address.Host + ":3057/");
    return address;
  }
};

}  // namespace Skelder
