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

  // The answer's payload. Throws ClusterError.
  std::string Call(const std::string& route, std::string payload, double timeoutSeconds = 5);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
