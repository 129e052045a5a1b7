#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <variant>

#include "engine/rpc/QuentaClient.h"

namespace Skelder {

// The other end of QuentaClient, and of ClusterClient.
class IQuentaService {
public:
  using Peer = uint64_t;                                  // one connection; never given twice
  using Result = std::variant<std::string, QuentaError>;  // an answer's payload, or why there is none

  virtual ~IQuentaService() = default;
  // Called by any thread. A peer's requests come one after another.
  virtual Result Answer(Peer peer, const std::string& route, const std::string& payload) = 0;
  virtual void OnDisconnected(Peer peer) = 0;
  // A call of another server of the cluster. One that comes again has the same id; 0 names none.
  virtual Result AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) = 0;
};

class QuentaServer {
public:
  struct Setup {
    std::string Address = "0.0.0.0";
    int Port = 0;             // 0 takes a free one
    std::string Certificate;  // PEM text, with the key's
    std::string Key;
    // Calls of the cluster are not told apart, so they are taken from the machine's own or a private network
    // only.
    std::string ClusterAddress = "127.0.0.1";
    int ClusterPort = 0;
  };

  // Listens until its end. Throws std::runtime_error when a port can't be had.
  QuentaServer(IQuentaService& service, const Setup& setup);
  ~QuentaServer();
  QuentaServer(const QuentaServer&) = delete;

  int Port() const;
  int ClusterPort() const;

  // To a peer that has gone they do nothing.
  void Push(IQuentaService::Peer peer, const std::string& route, std::string payload);
  void Kick(IQuentaService::Peer peer);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
