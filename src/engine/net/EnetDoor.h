#pragma once

#include <cstdint>
#include <enet/enet.h>
#include <span>
#include <vector>

namespace Skelder {

// Checks each datagram before a server's ENet receives it. ENet would reserve memory and search its lists for
// anybody. So this class drops everything that our clients never send, and it makes sure that unanswered
// requests for a connection don't use up all places.
class EnetDoor {
public:
  EnetDoor(ENetHost& host, size_t connectionsOfOneAddress)
      : _host(host), _mostOfOneAddress(connectionsOfOneAddress), _knockedAt(host.peerCount) {}
  // Starts the check for datagrams that this thread receives.
  void Watch();
  // ENet looks at all places several times whenever a packet comes or goes. This hides those behind the last
  // one in use. If none is in use, the host's `peerCount` is 0. New clients get hidden places when they need
  // them.
  void HideFreePlaces();

private:
  bool LetsIn(std::span<const uint8_t> datagram);
  bool IsSound(const ENetProtocol& command, const ENetPeer* sender) const;
  bool MakeRoom(uint32_t connection);

  ENetHost& _host;
  const size_t _mostOfOneAddress;
  std::vector<uint64_t> _knockedAt;  // for each place, the number of the request that has taken it
  uint64_t _knocks = 0;
};

}  // namespace Skelder
