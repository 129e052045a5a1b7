#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/cluster/QuentaCluster.h"

namespace Skelder {

// Finds out which servers are in the cluster.
class IServiceDiscovery {
public:
  virtual ~IServiceDiscovery() = default;
  // Returns all present servers, and keeps this one announced to them. Returns nothing if the source doesn't
  // answer.
  virtual std::optional<std::vector<QuentaCluster::Server>> Look() = 0;
};

std::unique_ptr<IServiceDiscovery> DiscoverByEtcd(const QuentaCluster::SDConfig& config,
                                                  QuentaCluster::Server self);
std::unique_ptr<IServiceDiscovery> DiscoverAt(const std::vector<std::string>& addresses);

// The text with which a server describes itself to others.
std::string ToText(const QuentaCluster::Server& server);
// Returns nothing if the text doesn't describe a server.
std::optional<QuentaCluster::Server> ServerFromText(const std::string& text);
// For servers at fixed addresses, which are asked by gRPC.
inline constexpr const char* DescribeRoute = "cluster.describe";

// Remembers which servers are in the cluster. A missing server is kept for a while, because etcd is empty
// after a restart until all servers have announced themselves again.
class ServerRoster {
public:
  static constexpr double ForgottenAfterSeconds = 30;
  using Action = QuentaCluster::ServiceDiscoveryAction;
  using Change = std::pair<Action, QuentaCluster::Server>;

  std::vector<Change> Update(const std::vector<QuentaCluster::Server>& seen, double nowSeconds);

private:
  struct Entry {
    QuentaCluster::Server Server;
    std::optional<double> MissingSince{};
  };
  std::vector<Entry> _entries;
};

}  // namespace Skelder
