// skelder-relay: simulates a bad connection between real clients and a real server. See --help.
#include <iostream>
#include <string>

#include "engine/CommandLine.h"
#include "engine/StopSignals.h"
#include "engine/net/DatagramRelay.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-relay --listen PORT --to HOST:PORT [options]
Hands datagrams on between any number of clients and one server, late, and not all of them.
  --delay MILLISECONDS    in each direction (default 100)
  --jitter MILLISECONDS   at most so much more, anew for each datagram (default 10)
  --loss PERCENT          in each direction (default 2)
  --largest BYTES         loses all larger datagrams; 1252 is what many mobile networks carry
)";

void Run(CommandLine& options) {
  const StopSignals stopSignals;
  uint16_t listen = 0;
  std::string to;
  DatagramRelay::Way way{.DelayMilliseconds = 100, .JitterMilliseconds = 10, .LossPercent = 2};
  options.Read("--listen", listen);
  options.Read("--to", to);
  options.Read("--delay", way.DelayMilliseconds);
  options.Read("--jitter", way.JitterMilliseconds);
  options.Read("--loss", way.LossPercent);
  options.Read("--largest", way.MostBytes);
  options.End();
  if (listen == 0 || to.empty()) throw UsageError("--listen and --to are needed");
  const DatagramRelay relay(
      {.Server = HostAndPort::Parse(to), .Port = listen, .IsOpenToOthers = true, .Line = {way, way}});
  std::cout << "From port " << listen << " to " << to << ": " << way.DelayMilliseconds << " to "
            << way.DelayMilliseconds + way.JitterMilliseconds << " ms and " << way.LossPercent
            << " % loss in each direction" << std::endl;
  stopSignals.Wait();
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
