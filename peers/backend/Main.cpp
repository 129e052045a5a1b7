// skelder-backend: the backend for players on one machine. See --help.
#include <functional>
#include <iostream>
#include <map>

#include "Backend.h"
#include "engine/Log.h"
#include "engine/StopSignals.h"
#include "engine/WholeFile.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-backend --certificates FOLDER --config FILE [options]
  --certificates FOLDER   with server.crt and server.key
  --config FILE           the game configuration to serve
  --players FILE          where players are kept (default: in memory)
  --address ADDRESS       to listen on (default 127.0.0.1)
  --port, --http-port, --cluster-port PORT   (default 3051, 3052, 3053)
  --cheats                lets players unlock everything, and believes what the development store has sold
  --social-network FILE   the users that accounts can be linked to
  --match-server ADDRESS  host:port of a match server's gRPC endpoint; once for each
  --etcd URL              finds the match servers instead
  --nats URL              speaks NATS with them, not gRPC
  --cluster-host ADDRESS  to listen on for match servers (default 127.0.0.1)
  --refuse CODE           answers every request with this code: QZR-503 is maintenance, QZR-010 an update
)";

std::string Need(const std::string& file) {
  if (auto content = ReadWholeFile(file)) return std::move(*content);
  throw std::runtime_error(file + ": can't be read");
}

Backend::Setup Read(int count, char** arguments) {
  Backend::Setup setup;
  const std::map<std::string, std::function<void(const std::string&)>> options = {
      {"--certificates",
       [&](const std::string& folder) {
         setup.Certificate = Need(folder + "/server.crt");
         setup.Key = Need(folder + "/server.key");
       }},
      {"--config", [&](const std::string& file) { setup.GameConfig = Need(file); }},
      {"--players", [&](const std::string& file) { setup.PlayersFile = file; }},
      {"--address", [&](const std::string& address) { setup.Address = address; }},
      {"--port", [&](const std::string& port) { setup.Port = std::stoi(port); }},
      {"--http-port", [&](const std::string& port) { setup.HttpPort = std::stoi(port); }},
      {"--cluster-port", [&](const std::string& port) { setup.ClusterPort = std::stoi(port); }},
      {"--social-network", [&](const std::string& file) { setup.SocialNetwork = file; }},
      {"--match-server", [&](const std::string& at) { setup.MatchServers.push_back(at); }},
      {"--etcd", [&](const std::string& url) { setup.Etcd = url; }},
      {"--nats", [&](const std::string& url) { setup.Nats = url; }},
      {"--cluster-host", [&](const std::string& address) { setup.ClusterHost = address; }},
      {"--refuse", [&](const std::string& code) { setup.Refusal = code; }},
  };
  for (int i = 1; i < count; i++) {
    const std::string name = arguments[i];
    if (name == "--cheats") {
      setup.Cheats = true;
      continue;
    }
    const auto option = options.find(name);
    if (option == options.end() || i + 1 == count) throw std::runtime_error("unknown or unfinished: " + name);
    option->second(arguments[++i]);
  }
  if (setup.Certificate.empty() || setup.GameConfig.empty())
    throw std::runtime_error("--certificates and --config are needed");
  return setup;
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  using namespace Skelder;
  if (count == 2 && std::string(arguments[1]) == "--help") {
    std::cout << Help;
    return 0;
  }
  const StopSignals stopSignals;
  try {
    Backend backend(Read(count, arguments));
    LogInfo("Players connect to port " + std::to_string(backend.Port()) + ", match servers to " +
            std::to_string(backend.ClusterPort()) + "; the configuration " + backend.ConfigHash() +
            " is served on " + std::to_string(backend.HttpPort()));
    stopSignals.Wait();
  } catch (const std::exception& problem) {
    std::cerr << "skelder-backend: " << problem.what() << "\n" << Help;
    return 1;
  }
}
