#pragma once

#include <condition_variable>
#include <map>
#include <mutex>

#include "engine/World.h"
#include "net/ClusterServer.h"

namespace Skelder {

// Calls other servers by gRPC. Each call waits on a thread of its own, and its reply comes to the world's.
class ClusterTransport final : public IClusterTransport {
public:
  explicit ClusterTransport(World& world, double timeoutSeconds = 5)
      : _world(world), _timeoutSeconds(timeoutSeconds) {}
  // Waits for the calls that are on their way.
  ~ClusterTransport();

  // Where a server of the cluster is reached. From any thread.
  void SetAddress(const std::string& serverId, const std::string& host, int port);
  Answer<ClusterReply> Call(const std::string& serverId, const Route& route, std::string request,
                            uint64_t callId) override;

private:
  struct Address {
    std::string Host;
    int Port = 0;
  };
  World& _world;
  double _timeoutSeconds;
  std::mutex _lock;
  std::condition_variable _ended;
  std::map<std::string, Address> _addresses;
  int _running = 0;
};

}  // namespace Skelder
