#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "engine/rpc/QuentaClient.h"

namespace Skelder {

class ClusterError : public std::runtime_error {
public:
  explicit ClusterError(QuentaError error)
      : std::runtime_error(error.Code + ": " + error.Msg), Error(std::move(error)) {}
  QuentaError Error;
};

// Calls another server of the cluster and waits for its answer. Any thread.
class ClusterClient {
public:
  ClusterClient(const std::string& host, int port);
  ~ClusterClient();

  // The answer's payload. Throws ClusterError. By its id the other side knows a call that is repeated; 0 is
  // none.
  std::string Call(const std::string& route, std::string payload, double timeoutSeconds = 5, uint64_t id = 0);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
