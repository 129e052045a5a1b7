#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/rpc/QuentaResult.h"

namespace Skelder {

// The other end of QuentaClient.
class IQuentaService {
public:
  using Peer = uint64_t;  // one connection; never given twice
  using Result = QuentaResult;

  virtual ~IQuentaService() = default;
  // Called by any thread. A peer's requests come one after another.
  virtual Result Answer(Peer peer, const std::string& route, const std::string& payload) = 0;
  virtual void OnDisconnected(Peer peer) = 0;
};

class QuentaServer {
public:
  struct Setup {
    std::string Address = "0.0.0.0";
    int Port = 0;             // 0 takes a free one
    std::string Certificate;  // PEM text, with the key's
    std::string Key;
  };

  // Listens until its end. Throws std::runtime_error when the port can't be had.
  QuentaServer(IQuentaService& service, const Setup& setup);
  ~QuentaServer();
  QuentaServer(const QuentaServer&) = delete;

  int Port() const;

  // To a peer that has gone they do nothing.
  void Push(IQuentaService::Peer peer, const std::string& route, std::string payload);
  void Kick(IQuentaService::Peer peer);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
