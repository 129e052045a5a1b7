#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/rpc/QuentaResult.h"

namespace Skelder {

// The server to which a QuentaClient connects.
class IQuentaService {
public:
  using Peer = uint64_t;  // a connection; each gets a new number
  using Result = QuentaResult;

  virtual ~IQuentaService() = default;
  // Called on any thread. The requests of a client are answered one after another.
  virtual Result Answer(Peer peer, const std::string& route, const std::string& payload) = 0;
  virtual void OnDisconnected(Peer peer) = 0;
};

class QuentaServer {
public:
  struct Setup {
    std::string Address = "0.0.0.0";
    int Port = 0;             // 0 uses any free port
    std::string Certificate;  // in PEM form, with its key
    std::string Key;
  };

  // Listens until it is destroyed. Throws std::runtime_error if the port can't be opened.
  QuentaServer(IQuentaService& service, const Setup& setup);
  ~QuentaServer();
  QuentaServer(const QuentaServer&) = delete;

  int Port() const;

  // These do nothing if the client has left.
  // While the client waits for an answer, its pushes wait for the answer too.
  void Push(IQuentaService::Peer peer, const std::string& route, std::string payload);
  // Call this before a request of the client changes anything. Pushes from earlier changes then arrive before
  // the answer, and don't bring back the state before it.
  void SendPushes(IQuentaService::Peer peer);
  void Kick(IQuentaService::Peer peer);
  // Ends the connection as if it had been lost, so that the client connects again and loads everything anew.
  void Drop(IQuentaService::Peer peer);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
