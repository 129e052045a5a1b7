#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/MainThreadDispatcher.h"
#include "engine/Signal.h"

namespace Skelder {

// The library's own codes begin with "YQV-".
struct QuentaError {
  std::string Code;
  std::string Msg;
  std::map<std::string, std::string> Metadata;
};

enum class QuentaNetWorkState {
  Closed,
  Connecting,
  FailToConnect,
  Connected,
  Disconnected,
  Timeout,
  Error,
  Kicked
};

enum class QuentaClientState { Inited, Connecting, Connected, Disconnecting, Unknown };

// One lasting connection over TLS that carries requests, answers and pushes, addressed by route names. Used
// by the main thread only; everything it tells comes through the dispatcher, so never inside the call that
// caused it.
//
// When a connection ends, the requests on their way fail first; State says Disconnecting meanwhile, so that
// nobody sends into the dead connection. Then State is Inited, then the event is raised.
class QuentaClient {
public:
  // Reads an answer and tells whoever asked. False, before telling anyone, when the bytes are no such
  // message.
  using AnswerCallback = std::function<bool(std::string_view payload)>;
  using ErrorCallback = std::function<void(const QuentaError&)>;
  using PushCallback = std::function<void(std::string_view payload)>;

  static constexpr double DefaultTimeout = -1;

  // `rootCertificate` (PEM text) is the only root a server's certificate may stem from. The dispatcher
  // outlives the client.
  QuentaClient(MainThreadDispatcher& dispatcher, std::string rootCertificate);
  ~QuentaClient();
  QuentaClient(const QuentaClient&) = delete;

  Signal<QuentaNetWorkState> NetWorkStateChangedEvent;
  QuentaClientState State() const;
  // Rises with every Connect: tells one connection from the next.
  int ConnectionNumber() const;

  // Ends in Connected or FailToConnect. Takes the place of a connection that stands or is being made, of
  // which only its failing requests are heard.
  void Connect(const std::string& host, int port);
  // Ends in Disconnected, when there is a connection.
  void Disconnect();

  // Ends in exactly one of the two. A time-out in seconds.
  void Request(std::string route, std::string payload, double timeout, AnswerCallback answered,
               ErrorCallback failed);

  // A route may have several handlers; OffRoute drops them all.
  [[nodiscard]] Connection OnRoute(const std::string& route, PushCallback handler);
  void OffRoute(const std::string& route);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
