#pragma once

#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/rpc/ClusterClient.h"
#include "engine/rpc/QuentaResult.h"

namespace Skelder {

// Answers calls from other servers of the cluster.
class IClusterService {
public:
  virtual ~IClusterService() = default;
  // Called on any thread. A repeated call has the same id. 0 means that it has none.
  virtual QuentaResult AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) = 0;
};

// Connects this server with the others of its cluster. It learns which servers come and go, and all can call
// each other. Calls aren't authenticated, so the server must only listen on its own machine or in a private
// network.
class QuentaCluster {
public:
  struct Server {
    std::string Id;        // unique
    std::string Type;      // "game" for match servers, "metagame" for backends
    std::string Metadata;  // as JSON
    std::string Address;   // of its gRPC endpoint, as host:port
    bool operator==(const Server&) const = default;
  };

  // How the servers find each other: with etcd or, if there is no endpoint, at fixed addresses.
  struct SDConfig {
    std::string Endpoints;  // http://host:port; several are separated by commas
    std::string EtcdPrefix;
    int HeartbeatTTLSec = 30;
    int MaxNumberOfRetries = 20;         // for the first connection; later it tries forever
    std::vector<std::string> Addresses;  // host:port; all servers that answer there belong to the cluster
  };

  struct GrpcConfig {
    std::string Host = "127.0.0.1";
    int Port = 0;  // 0 uses any free port
    int ClientRpcTimeoutMs = 5000;
  };
  struct NatsConfig {
    std::string Endpoint;
    int ConnectionTimeoutMs = 1000;
    int RequestTimeoutMs = 5000;
    int MaxConnectionRetries = 3;  // for the first connection; later it tries forever
    int MaxPendingMessages = 100;
  };

  enum class ServiceDiscoveryAction { ServerAdded, ServerRemoved };
  using ServiceDiscoveryListener = std::function<void(ServiceDiscoveryAction, const Server&)>;

  // Throws std::runtime_error "Initialization failed: ...".
  QuentaCluster(IClusterService& service, const std::variant<GrpcConfig, NatsConfig>& transport,
                const SDConfig& discovery, Server self);
  ~QuentaCluster();
  QuentaCluster(const QuentaCluster&) = delete;

  // The listener hears of all present servers first, and then of each change. It is called on a thread of the
  // cluster. Setting another listener, or none, waits until the old one has returned.
  void Listen(ServiceDiscoveryListener listener);
  // The port of the gRPC endpoint. 0 if NATS is used.
  int Port() const;
  // Waits for the answer and returns its payload. Can be called on any thread. Throws ClusterError. 0 seconds
  // means the default time-out.
  std::string Rpc(const std::string& serverId, const std::string& route, std::string payload, uint64_t id = 0,
                  double timeoutSeconds = 0);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
