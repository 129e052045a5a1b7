#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "engine/rpc/QuentaClient.h"

namespace Skelder {

class ClusterError : public std::runtime_error {
public:
  explicit ClusterError(QuentaError error, bool isUnreachable = false)
      : std::runtime_error(error.Code + ": " + error.Msg),
        Error(std::move(error)),
        IsUnreachable(isUnreachable) {}
  QuentaError Error;
  bool IsUnreachable;  // the other side is gone; another server may answer
};

// Calls another server of the cluster by gRPC and waits for its answer. Any threads at once.
class ClusterClient {
public:
  ClusterClient(const std::string& host, int port);
  ~ClusterClient();

  // The answer's payload. Throws ClusterError. By its id the other side knows a call that is repeated; 0
  // names none.
  std::string Call(const std::string& route, std::string payload, double timeoutSeconds = 5, uint64_t id = 0);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
