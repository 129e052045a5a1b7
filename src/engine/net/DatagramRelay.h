#pragma once

#include <cstdint>
#include <memory>

#include "engine/HostAndPort.h"

namespace Skelder {

// A bad line between real clients and a real server: hands datagrams on, late, and not all of them. It works
// in a thread of its own. What it still holds at its end is delivered at once.
class DatagramRelay {
public:
  // Of one direction
  struct Way {
    double DelayMilliseconds = 0;
    double JitterMilliseconds = 0;  // at most so much more, anew for each datagram
    double LossPercent = 0;
    bool operator==(const Way&) const = default;
  };
  struct Line {
    Way ToServer, ToClients;
    bool operator==(const Line&) const = default;
  };
  struct Setup {
    HostAndPort Server;
    uint16_t Port = 0;            // where clients reach it; 0 takes a free one
    bool IsOpenToOthers = false;  // or only clients on this machine
    DatagramRelay::Line Line = {};
  };

  // Throws std::runtime_error when there is no such server or the port is taken.
  explicit DatagramRelay(const Setup& setup);
  ~DatagramRelay();

  uint16_t Port() const;
  // Holds for the datagrams that come from now on.
  void SetLine(const Line& line);

private:
  class Thread;
  std::unique_ptr<Thread> _thread;
};

}  // namespace Skelder
