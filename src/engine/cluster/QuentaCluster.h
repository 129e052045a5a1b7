#pragma once

#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/rpc/ClusterClient.h"
#include "engine/rpc/QuentaResult.h"

namespace Skelder {

// Answers the other servers of the cluster.
class IClusterService {
public:
  virtual ~IClusterService() = default;
  // Called by any thread. A call that comes again has the same id; 0 names none.
  virtual QuentaResult AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) = 0;
};

// One server's place in the cluster: the others find it, it hears of them as they come and go, and each can
// call the other. Calls are not told apart by who makes them, so a server listens to its own machine or to a
// private network only.
class QuentaCluster {
public:
  struct Server {
    std::string Id;        // one of its kind
    std::string Type;      // "game" for match servers, "metagame" for backends
    std::string Metadata;  // JSON text
    std::string Address;   // of its gRPC endpoint, host:port
    bool operator==(const Server&) const = default;
  };

  // How servers find each other: through etcd, or, without its endpoints, at fixed addresses.
  struct SDConfig {
    std::string Endpoints;  // http://host:port, several with commas between
    std::string EtcdPrefix;
    int HeartbeatTTLSec = 30;
    int MaxNumberOfRetries = 20;         // before the first success; later outages are sat out
    std::vector<std::string> Addresses;  // host:port; whoever answers there belongs to the cluster
  };

  struct GrpcConfig {
    std::string Host = "127.0.0.1";
    int Port = 0;  // 0 takes a free one
    int ClientRpcTimeoutMs = 5000;
  };
  struct NatsConfig {
    std::string Endpoint;
    int ConnectionTimeoutMs = 1000;
    int RequestTimeoutMs = 5000;
    int MaxConnectionRetries = 3;  // before the first success; later outages are sat out
    int MaxPendingMessages = 100;
  };

  enum class ServiceDiscoveryAction { ServerAdded, ServerRemoved };
  using ServiceDiscoveryListener = std::function<void(ServiceDiscoveryAction, const Server&)>;

  // Throws std::runtime_error "Initialization failed: ...".
  QuentaCluster(IClusterService& service, const std::variant<GrpcConfig, NatsConfig>& transport,
                const SDConfig& discovery, Server self);
  ~QuentaCluster();
  QuentaCluster(const QuentaCluster&) = delete;

  // Hears of each other server as it comes and goes, first of those that are there, by a thread of the
  // cluster's own. Whoever gives a new listener, or none, waits until the old one has returned.
  void Listen(ServiceDiscoveryListener listener);
  // The port of the gRPC endpoint; 0 with NATS.
  int Port() const;
  // Waits for the answer's payload, on any thread. Throws ClusterError. 0 seconds stand for the transport's
  // own time-out.
  std::string Rpc(const std::string& serverId, const std::string& route, std::string payload, uint64_t id = 0,
                  double timeoutSeconds = 0);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
