#pragma once

#include <cstdint>
#include <memory>

#include "engine/HostAndPort.h"

namespace Skelder {

// Simulates a bad connection between real clients and a real server: delays datagrams and loses some. It uses
// its own thread. When it ends, it delivers the remaining datagrams at once.
class DatagramRelay {
public:
  // One direction.
  struct Way {
    double DelayMilliseconds = 0;
    double JitterMilliseconds = 0;  // the longest additional delay, chosen at random for each datagram
    double LossPercent = 0;
    size_t MostBytes = SIZE_MAX;  // larger datagrams are always lost
    bool operator==(const Way&) const = default;
  };
  struct Line {
    Way ToServer, ToClients;
    bool operator==(const Line&) const = default;
  };
  struct Setup {
    HostAndPort Server;
    uint16_t Port = 0;            // the port for clients; 0 uses any free one
    bool IsOpenToOthers = false;  // false only accepts clients on this machine
    DatagramRelay::Line Line = {};
  };

  // Throws std::runtime_error if the server's address is wrong or the port is in use.
  explicit DatagramRelay(const Setup& setup);
  ~DatagramRelay();

  uint16_t Port() const;
  // Applies to datagrams that arrive from now on.
  void SetLine(const Line& line);

private:
  class Thread;
  std::unique_ptr<Thread> _thread;
};

}  // namespace Skelder
