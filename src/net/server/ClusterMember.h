#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/cluster/QuentaCluster.h"
#include "net/ServerDefines.h"
#include "net/server/ClusterTransport.h"
#include "net/server/RoomService.h"

namespace Skelder {

// Makes a match server part of the cluster: it finds the backends of its stack, and they find it and send it
// players.
class ClusterMember {
public:
  // Asks etcd for the backends if no addresses are given. Throws std::runtime_error.
  ClusterMember(World& world, const ServerDefines& defines, QuentaRoomRemote& room,
                const std::vector<std::string>& backends);
  ~ClusterMember();

  RoomService Room;

private:
  QuentaCluster _cluster;
  ClusterTransport _transport;

public:
  const std::shared_ptr<QuentaClusterServer> Backends;
};

}  // namespace Skelder
