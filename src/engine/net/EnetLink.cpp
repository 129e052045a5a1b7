#include <enet/enet.h>
#include <unordered_map>

#include "engine/Log.h"
#include "engine/net/Link.h"

namespace Skelder {

namespace {
// A silent peer is given up between these, sooner the shorter its way. The client's own judgement of a bad
// line comes first.
constexpr uint32_t GiveUpAfterAtLeast = 15000, GiveUpAfterAtMost = 30000;

struct EnetLibrary {
  EnetLibrary() {
    if (enet_initialize() != 0) throw std::runtime_error("ENet can't be started");
  }
  ~EnetLibrary() { enet_deinitialize(); }
};

class EnetLink final : public ILink {
public:
  // Takes the host; `server` is where it connects to, if it does.
  EnetLink(ENetHost* host, ENetPeer* server) : _host(host) {
    if (server) Know(server);
  }
  ~EnetLink() override {
    if (!_host) return;
    for (const auto& [id, peer] : _peers) enet_peer_disconnect_now(peer, 0);
    enet_host_flush(_host);
    enet_host_destroy(_host);
  }

  bool Poll(Event& event) override {
    if (!_host) return std::exchange(_failed, false) ? (event = {Event::Kind::Closed, 1, {}}, true) : false;
    ENetEvent incoming;
    while (enet_host_service(_host, &incoming, 0) > 0) {
      switch (incoming.type) {
        case ENET_EVENT_TYPE_CONNECT: {
          PeerId id = incoming.peer->data ? IdOf(incoming.peer) : Know(incoming.peer);
          enet_peer_timeout(incoming.peer, 0, GiveUpAfterAtLeast, GiveUpAfterAtMost);
          event = {Event::Kind::Opened, id, {}};
          return true;
        }
        case ENET_EVENT_TYPE_DISCONNECT: {
          PeerId id = IdOf(incoming.peer);
          incoming.peer->data = nullptr;
          if (_peers.erase(id) == 0) break;  // closed from here
          event = {Event::Kind::Closed, id, {}};
          return true;
        }
        case ENET_EVENT_TYPE_RECEIVE: {
          PeerId id = IdOf(incoming.peer);
          event = {Event::Kind::Received, id,
                   Bytes(incoming.packet->data, incoming.packet->data + incoming.packet->dataLength)};
          enet_packet_destroy(incoming.packet);
          if (!_peers.contains(id)) break;
          return true;
        }
        default:
          break;
      }
    }
    return false;
  }

  void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) override {
    auto found = _peers.find(peer);
    if (found == _peers.end()) return;
    uint32_t flags = channel == Channel::Reliable ? ENET_PACKET_FLAG_RELIABLE : 0;
    ENetPacket* packet = enet_packet_create(data.data(), data.size(), flags);
    if (enet_peer_send(found->second, static_cast<uint8_t>(channel), packet) != 0)
      enet_packet_destroy(packet);
  }

  void Flush() override {
    if (_host) enet_host_flush(_host);
  }

  void Close(PeerId peer) override {
    auto found = _peers.find(peer);
    if (found == _peers.end()) return;
    enet_peer_disconnect_later(found->second, 0);
    _peers.erase(found);
  }

  int32_t PingMilliseconds(PeerId peer) const override {
    auto found = _peers.find(peer);
    return found == _peers.end() ? 0 : static_cast<int32_t>(found->second->roundTripTime);
  }

  bool _failed = false;

private:
  static PeerId IdOf(const ENetPeer* peer) {
    return static_cast<PeerId>(reinterpret_cast<uintptr_t>(peer->data));
  }
  PeerId Know(ENetPeer* peer) {
    PeerId id = ++_lastPeer;
    peer->data = reinterpret_cast<void*>(static_cast<uintptr_t>(id));
    _peers[id] = peer;
    return id;
  }

  EnetLibrary _library;
  ENetHost* _host;
  PeerId _lastPeer = 0;
  std::unordered_map<PeerId, ENetPeer*> _peers;
};
}  // namespace

std::unique_ptr<ILink> ListenOnEnet(uint16_t port, size_t connections, size_t largest) {
  EnetLibrary library;
  ENetAddress address{ENET_HOST_ANY, port};
  ENetHost* host = enet_host_create(&address, connections, 2, 0, 0);
  if (!host) {
    LogError("can't listen on UDP port " + std::to_string(port) + ": it is in use or not ours to take");
    return nullptr;
  }
  host->maximumPacketSize = largest;
  host->maximumWaitingData = 4 * largest;
  return std::make_unique<EnetLink>(host, nullptr);
}

std::unique_ptr<ILink> ConnectByEnet(const std::string& name, uint16_t port) {
  EnetLibrary library;
  ENetAddress address{};
  ENetHost* host = nullptr;
  ENetPeer* server = nullptr;
  if (enet_address_set_host(&address, name.c_str()) == 0) {
    address.port = port;
    host = enet_host_create(nullptr, 1, 2, 0, 0);
    if (host) server = enet_host_connect(host, &address, 2, 0);
  }
  if (!server) {
    LogError("can't connect to " + name + ":" + std::to_string(port) + ": no such host, or no socket left");
    if (host) enet_host_destroy(host);
    host = nullptr;
  }
  auto link = std::make_unique<EnetLink>(host, server);
  link->_failed = !server;
  return link;
}

}  // namespace Skelder
