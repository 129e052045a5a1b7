#pragma once

#include <condition_variable>
#include <mutex>

#include "engine/World.h"
#include "net/ClusterServer.h"

namespace Skelder {

class QuentaCluster;

// Calls other servers of the cluster. Each call waits on its own thread, and the reply arrives on the world's
// thread.
class ClusterTransport final : public IClusterTransport {
public:
  ClusterTransport(World& world, QuentaCluster& cluster) : _world(world), _cluster(cluster) {}
  // Waits until all running calls have ended.
  ~ClusterTransport();

  Answer<ClusterReply> Call(std::vector<std::string> serverIds, const Route& route, std::string request,
                            uint64_t callId) override;

private:
  ClusterReply CallNow(const std::vector<std::string>& serverIds, const std::string& route,
                       const std::string& request, uint64_t callId);

  World& _world;
  QuentaCluster& _cluster;
  std::mutex _lock;
  std::condition_variable _ended;
  int _running = 0;
};

}  // namespace Skelder
