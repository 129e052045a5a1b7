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
  bool IsUnreachable;  // the server can't be reached; another one may answer
};

// Calls another server of the cluster by gRPC and waits for the answer. Several threads can use it at the
// same time.
class ClusterClient {
public:
  ClusterClient(const std::string& host, int port);
  ~ClusterClient();

  // Returns the payload of the answer. Throws ClusterError. The other side recognises a repeated call by its
  // id; 0 means none.
  std::string Call(const std::string& route, std::string payload, double timeoutSeconds = 5, uint64_t id = 0);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
