// skelder-relay: simulates a bad connection between real clients and a real server. See --help.
#include <iostream>
#include <stdexcept>
#include <string>

#include "engine/StopSignals.h"
#include "engine/net/DatagramRelay.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-relay --listen PORT --to HOST:PORT [options]
Hands datagrams on between any number of clients and one server, late, and not all of them.
  --delay MILLISECONDS    in each direction (default 100)
  --jitter MILLISECONDS   at most so much more, anew for each datagram (default 10)
  --loss PERCENT          in each direction (default 2)
)";

void Run(int count, char** arguments, const StopSignals& stopSignals) {
  std::string listen, to;
  DatagramRelay::Way way{.DelayMilliseconds = 100, .JitterMilliseconds = 10, .LossPercent = 2};
  for (int i = 1; i < count; i += 2) {
    std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--listen") {
      listen = value;
    } else if (name == "--to") {
      to = value;
    } else if (name == "--delay") {
      way.DelayMilliseconds = std::stod(value);
    } else if (name == "--jitter") {
      way.JitterMilliseconds = std::stod(value);
    } else if (name == "--loss") {
      way.LossPercent = std::stod(value);
    } else {
      throw std::runtime_error("unknown: " + name);
    }
  }
  if (listen.empty() || to.empty()) throw std::runtime_error("--listen and --to are needed; see --help");
  const DatagramRelay relay({.Server = HostAndPort::Parse(to),
                             .Port = static_cast<uint16_t>(std::stoi(listen)),
                             .IsOpenToOthers = true,
                             .Line = {way, way}});
  std::cout << "From port " << listen << " to " << to << ": " << way.DelayMilliseconds << " to "
            << way.DelayMilliseconds + way.JitterMilliseconds << " ms and " << way.LossPercent
            << " % loss in each direction" << std::endl;
  stopSignals.Wait();
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  if (count == 2 && std::string(arguments[1]) == "--help") {
    std::cout << Skelder::Help;
    return 0;
  }
  const Skelder::StopSignals stopSignals;
  try {
    Skelder::Run(count, arguments, stopSignals);
  } catch (const std::exception& problem) {
    std::cerr << "skelder-relay: " << problem.what() << "\n";
    return 1;
  }
}
