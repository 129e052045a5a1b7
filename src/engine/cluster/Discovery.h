#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/cluster/QuentaCluster.h"

namespace Skelder {

// Who is in the cluster, as one source tells it.
class IServiceDiscovery {
public:
  virtual ~IServiceDiscovery() = default;
  // All servers that are there now, and this one stays announced to them. None when it can't be told.
  virtual std::optional<std::vector<QuentaCluster::Server>> Look() = 0;
};

std::unique_ptr<IServiceDiscovery> DiscoverByEtcd(const QuentaCluster::SDConfig& config,
                                                  QuentaCluster::Server self);
std::unique_ptr<IServiceDiscovery> DiscoverAt(const std::vector<std::string>& addresses);

// The text by which a server describes itself to those that look for it.
std::string ToText(const QuentaCluster::Server& server);
// None for a text that describes no server.
std::optional<QuentaCluster::Server> ServerFromText(const std::string& text);
// By gRPC at a fixed address.
inline constexpr const char* DescribeRoute = "cluster.describe";

// Remembers who is in the cluster. Whoever is missing stays in it for a while: an etcd that has restarted is
// empty until all servers have announced themselves anew.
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
