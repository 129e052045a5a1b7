#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Bytes.h"
#include "engine/Clock.h"
#include "engine/Random.h"

namespace Skelder {

// How a message travels. Unreliable is for what repeats, so that a lost one is soon replaced: it may be lost,
// and one that is overtaken is dropped. All else is Reliable: it arrives once and in order.
enum class Channel : uint8_t { Reliable = 0, Unreliable = 1 };

// One end of a transport: a server's has a peer for each client, a client's one peer, the server.
class ILink {
public:
  using PeerId = uint32_t;
  struct Event {
    enum class Kind { Opened, Closed, Received };
    Kind What;
    PeerId Peer;
    Bytes Data;
    int32_t PingMilliseconds = 0;  // of what was received: the transport's estimate of the way there and back
  };

  virtual ~ILink() = default;
  // Takes the next event that has arrived, in order. False when there is none.
  virtual bool Poll(Event& event) = 0;
  virtual void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) = 0;
  // Sends at once what waits to be sent.
  virtual void Flush() {}
  // Closes the connection after the messages sent so far. No Closed event follows on this side.
  virtual void Close(PeerId peer) = 0;
  // A client's end: the transport's own estimate of the way there and back.
  virtual int32_t PingMilliseconds() const = 0;
};

// Limits for a server's clients. A client that sends more is thrown out without troubling the step. New ones
// wait their turn, so that those who are thrown out gain nothing by coming back at once.
struct LinkLimits {
  // Far more than NetworkServer keeps. Strangers who never say anything use them up, and a place costs 600
  // bytes.
  size_t Connections = 4000;
  size_t ConnectionsOfOneAddress = 24;  // a whole match in one house, and some who come back
  double NewConnectionsPerSecond = 30;
  size_t PacketBytes = 16 * 1024;
  double PacketsPerSecond = 200, BytesPerSecond = 64 * 1024;  // of one client
  static LinkLimits None() { return {1, 1, 1e9, SIZE_MAX, 1e9, 1e15}; }
};

// A server's end on a UDP port; null when the port can't be had, which is logged.
std::unique_ptr<ILink> ListenOnEnet(uint16_t port, const LinkLimits& limits = {});
// A client's end. Always given; it reports Closed when nobody answers.
std::unique_ptr<ILink> ConnectByEnet(const std::string& host, uint16_t port);

// A network inside the process, with ends on ports like the real one. Its time is that of `clock`.
class SimulatedNetwork {
public:
  explicit SimulatedNetwork(ITimeSource& clock, uint64_t seed = 1);
  ~SimulatedNetwork();

  // They hold for what is sent from now on; to one port's clients only, when set there.
  struct Conditions {
    double DelaySeconds = 0;   // each way
    double JitterSeconds = 0;  // at most so much more
    double Loss = 0;           // the share of packets that don't arrive
  };
  Conditions Weather;
  // Counts the messages sent and lost so far, over all links.
  struct Totals {
    uint64_t Packets = 0, Bytes = 0, Lost = 0;
  };
  const Totals& Sent() const;

  std::unique_ptr<ILink> Listen(uint16_t port);
  std::unique_ptr<ILink> Connect(uint16_t port);

private:
  friend class SimulatedLink;
  struct State;
  std::shared_ptr<State> _state;
};

}  // namespace Skelder
