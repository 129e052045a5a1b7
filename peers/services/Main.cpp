// skelder-services: settings and texts for all players, on one machine. --help explains its options.
#include <iostream>

#include "Server.h"
#include "engine/Log.h"
#include "engine/StopSignals.h"

namespace {

constexpr const char* Help = R"(skelder-services --certificates FOLDER --folder FOLDER [options]
  --certificates FOLDER   what make-certificates has made
  --folder FOLDER         with the settings and texts to serve; docs/services.md says how to change them
  --address ADDRESS       to listen on (default 127.0.0.1)
  --port PORT             (default 3057)
  --region REGION         leads all players to the match servers there, whatever the settings say
  --identity NAME         the certificate to show: services (default) or services-next
)";

}  // namespace

int main(int count, char** arguments) {
  using namespace Skelder;
  if (count == 2 && std::string(arguments[1]) == "--help") {
    std::cout << Help;
    return 0;
  }
  const StopSignals stopSignals;
  try {
    ServicesServer::Setup setup;
    for (int i = 1; i < count; i += 2) {
      const std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
      if (value.empty()) throw std::runtime_error("unfinished: " + name);
      if (name == "--certificates") {
        setup.Certificates = value;
      } else if (name == "--folder") {
        setup.Folder = value;
      } else if (name == "--address") {
        setup.Address = value;
      } else if (name == "--port") {
        setup.Port = std::stoi(value);
      } else if (name == "--region") {
        setup.RegionOverride = value;
      } else if (name == "--identity") {
        setup.Identity = value;
      } else {
        throw std::runtime_error("unknown: " + name);
      }
    }
    if (setup.Certificates.empty() || setup.Folder.empty())
      throw std::runtime_error("--certificates and --folder are needed");
    ServicesServer server(setup);
    LogInfo("Games find their settings and texts on port " + std::to_string(server.Port()) +
            "; operators change them in " + setup.Folder);
    stopSignals.Wait();
  } catch (const std::exception& problem) {
    std::cerr << "skelder-services: " << problem.what() << "\n" << Help;
    return 1;
  }
}
