// skelder-services: settings and texts for all players, on one machine. --help explains its options.
#include <malloc.h>

#include "Server.h"
#include "engine/CommandLine.h"
#include "engine/Log.h"
#include "engine/StopSignals.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-services --certificates FOLDER --folder FOLDER [options]
  --certificates FOLDER   what make-certificates has made
  --folder FOLDER         with the settings and texts to serve; docs/services.md says how to change them
  --address ADDRESS       to listen on (default 127.0.0.1)
  --port PORT             (default 3057)
  --region REGION         leads all players to the match servers there, whatever the settings say
  --identity NAME         the certificate to show: services (default) or services-next
)";

ServicesServer::Setup ReadSetup(CommandLine& options) {
  ServicesServer::Setup setup;
  options.Read("--certificates", setup.Certificates);
  options.Read("--folder", setup.Folder);
  options.Read("--address", setup.Address);
  options.Read("--port", setup.Port);
  options.Read("--region", setup.RegionOverride);
  options.Read("--identity", setup.Identity);
  options.End();
  if (setup.Certificates.empty() || setup.Folder.empty())
    throw UsageError("--certificates and --folder are needed");
  return setup;
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  using namespace Skelder;
  // Otherwise, each of the many threads would keep the memory of its largest request.
  mallopt(M_ARENA_MAX, 1);
  return RunProgram(count, arguments, Help, [](CommandLine& options) {
    const StopSignals stopSignals;
    const ServicesServer::Setup setup = ReadSetup(options);
    ServicesServer server(setup);
    LogInfo("Games find their settings and texts on port " + std::to_string(server.Port()) +
            "; operators change them in " + setup.Folder);
    stopSignals.Wait();
  });
}
