/*
 * Connects links inside one process and simulates delay, jitter and loss. Connect joins two links,
 * and Post then works out when a packet is due and puts it straight into the other end's queue,
 * where Poll finds it once the clock has got there. Links hold the state through a shared pointer,
 * so they can outlive the network. They change each other's queues without a lock, so all links of
 * one network belong on one thread.
 */
#include <algorithm>
#include <map>
#include <queue>

#include "engine/net/Link.h"

namespace Skelder {

namespace {
// A lost reliable packet is sent again after this time.
constexpr double ResendSeconds = 0.1;
// The connection is closed after this many failed attempts.
constexpr int MostAttempts = 100;
}  // namespace

class SimulatedLink;

struct SimulatedNetwork::State {
  explicit State(ITimeSource& clock, uint64_t seed) : Clock(clock), Dice(seed) {}
  ITimeSource& Clock;
  Random Dice;
  Totals Sent;
  const Conditions* Weather = nullptr;
  std::map<uint16_t, SimulatedLink*> Listeners;
};

class SimulatedLink final : public ILink {
public:
  SimulatedLink(std::shared_ptr<SimulatedNetwork::State> network, uint16_t port, bool listens)
      : _network(std::move(network)), _port(port), _listens(listens) {}

  // Leaves the listeners first, so that no new link can join this one. Each Close erases its
  // entry, which ends the loop, and clears the other end's raw pointer to this link.
  ~SimulatedLink() override {
    if (_listens) _network->Listeners.erase(_port);
    while (!_peers.empty()) Close(_peers.begin()->first);
  }

  bool Poll(Event& event) override {
    if (_arriving.empty() || _arriving.top().Due > _network->Clock.MonotonicSeconds()) return false;
    Packet packet = _arriving.top();
    _arriving.pop();
    if (packet.Content.What != Event::Kind::Opened && !_peers.contains(packet.Content.Peer))
      return Poll(event);
    // Until this event is polled, the entry stays, so that what was sent before the close still
    // gets through.
    if (packet.Content.What == Event::Kind::Closed) _peers.erase(packet.Content.Peer);
    if (packet.Unreliable) {
      // Drop a packet that arrives after a newer one.
      Peer& peer = _peers[packet.Content.Peer];
      if (packet.Order < peer.NewestUnreliable) return Poll(event);
      peer.NewestUnreliable = packet.Order;
    }
    event = std::move(packet.Content);
    event.PingMilliseconds = PingMilliseconds();
    return true;
  }

  void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) override {
    Post(peer, channel, {Event::Kind::Received, 0, Bytes(data.begin(), data.end())});
  }

  void Close(PeerId peer) override {
    // Must come before the erase, because Post ignores a peer without an entry.
    Post(peer, Channel::Reliable, {Event::Kind::Closed, 0, {}});
    if (auto found = _peers.find(peer); found != _peers.end()) {
      if (SimulatedLink* other = found->second.Other) other->Unhook(found->second.OtherId);
      _peers.erase(peer);
    }
  }

  int32_t PingMilliseconds() const override {
    // There and back, without jitter: a delay of 0.25 s gives 500.
    return static_cast<int32_t>(_network->Weather->DelaySeconds * 2000);
  }

  void Join(SimulatedLink& server) {
    PeerId here = ++_lastPeer, there = ++server._lastPeer;
    _peers[here] = {&server, there};
    server._peers[there] = {this, here};
    Post(here, Channel::Reliable, {Event::Kind::Opened, 0, {}});
    server.Post(there, Channel::Reliable, {Event::Kind::Opened, 0, {}});
  }
  void Refuse() {
    // The entry has no other end, so Post drops what is sent to it, but without the entry Poll
    // would skip the event.
    _peers[1] = {};
    _arriving.push({_network->Clock.MonotonicSeconds(), 0, {Event::Kind::Closed, 1, {}}, false});
  }

private:
  struct Peer {
    SimulatedLink* Other = nullptr;
    PeerId OtherId = 0;
    bool IsCut = false;  // this end is closed, but the other end still receives what was sent
    double LastReliable = 0;
    uint64_t NewestUnreliable = 0;
  };
  struct Packet {
    double Due;
    uint64_t Order;
    Event Content;
    bool Unreliable;
    bool operator<(const Packet& other) const {
      // The queue puts its greatest element on top, so the comparison is reversed: the earliest
      // packet comes first, and at equal times the one with the lower number.
      return Due != other.Due ? Due > other.Due : Order > other.Order;
    }
  };

  // The other end is closed, so nothing more can be sent to it.
  void Unhook(PeerId peer) {
    if (auto found = _peers.find(peer); found != _peers.end()) found->second.Other = nullptr;
  }

  void Post(PeerId to, Channel channel, Event event) {
    auto found = _peers.find(to);
    if (found == _peers.end() || !found->second.Other || found->second.IsCut) return;
    Peer& peer = found->second;
    const auto& weather = *_network->Weather;
    // Runs once per attempt, so the totals count a resent packet again.
    auto lost = [&] {
      bool isLost = _network->Dice.Value() < weather.Loss;
      _network->Sent.Packets++;
      _network->Sent.Bytes += event.Data.size();
      _network->Sent.Lost += isLost;
      return isLost;
    };
    auto way = [&] { return weather.DelaySeconds + weather.JitterSeconds * _network->Dice.Value(); };
    double due = _network->Clock.MonotonicSeconds();
    bool unreliable = channel == Channel::Unreliable;
    if (unreliable) {
      if (lost()) return;
      due += way();
    } else {
      for (int attempt = 0; lost(); attempt++) {
        if (attempt == MostAttempts) {
          peer.IsCut = true;  // nothing must arrive after a reliable message that got lost
          return;
        }
        // With a delay of 0.05 s and no jitter, a packet that is lost once arrives after 0.1 + 0.1
        // + 0.05 = 0.25 s.
        due += ResendSeconds + 2 * weather.DelaySeconds;
      }
      // Keeps reliable packets in order: if the last one is due at 1.30 and this one at 1.25, it
      // waits until 1.30, and its higher number puts it behind.
      due = std::max(due + way(), peer.LastReliable);
      peer.LastReliable = due;
    }
    // Each end numbers its peers itself, so the receiver gets its own number.
    event.Peer = peer.OtherId;
    peer.Other->_arriving.push({due, ++_order, std::move(event), unreliable});
  }

  std::shared_ptr<SimulatedNetwork::State> _network;
  uint16_t _port;
  bool _listens;
  PeerId _lastPeer = 0;
  uint64_t _order = 0;
  std::map<PeerId, Peer> _peers;
  std::priority_queue<Packet> _arriving;
};

SimulatedNetwork::SimulatedNetwork(ITimeSource& clock, uint64_t seed)
    : _state(std::make_shared<State>(clock, seed)) {
  _state->Weather = &Weather;
}
SimulatedNetwork::~SimulatedNetwork() {
  // Remaining links still read the weather through the state, so it must not point into the
  // destroyed network.
  static const Conditions calm;
  _state->Weather = &calm;
}

const SimulatedNetwork::Totals& SimulatedNetwork::Sent() const {
  return _state->Sent;
}

std::unique_ptr<ILink> SimulatedNetwork::Listen(uint16_t port) {
  if (_state->Listeners.contains(port)) return nullptr;
  auto link = std::make_unique<SimulatedLink>(_state, port, true);
  _state->Listeners[port] = link.get();
  return link;
}

std::unique_ptr<ILink> SimulatedNetwork::Connect(uint16_t port) {
  auto link = std::make_unique<SimulatedLink>(_state, port, false);
  if (auto listener = _state->Listeners.find(port); listener != _state->Listeners.end()) {
    link->Join(*listener->second);
  } else {
    link->Refuse();
  }
  return link;
}

}  // namespace Skelder
