#pragma once

#include <cstdint>
#include <enet/enet.h>
#include <span>
#include <vector>

namespace Skelder {

// Looks at each datagram before a server's ENet does. ENet reserves memory and walks through its lists for
// strangers too, so what no client of ours sends is dropped here, and those who only knock don't keep others
// out.
class EnetDoor {
public:
  EnetDoor(ENetHost& host, size_t connectionsOfOneAddress)
      : _host(host), _mostOfOneAddress(connectionsOfOneAddress), _knockedAt(host.peerCount) {}
  // From now on, for what this thread receives.
  void Watch();

private:
  bool LetsIn(std::span<const uint8_t> datagram);
  bool IsSound(const ENetProtocol& command, const ENetPeer* sender) const;
  bool MakeRoom(uint32_t connection);

  ENetHost& _host;
  const size_t _mostOfOneAddress;
  std::vector<uint64_t> _knockedAt;  // by place: the how manieth knock took it
  uint64_t _knocks = 0;
};

}  // namespace Skelder
