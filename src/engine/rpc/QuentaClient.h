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

// The codes of this library begin with "YQV-".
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

// A lasting TLS connection for requests, answers and pushes, which have route names. Must only be used on the
// main thread. All events arrive through the dispatcher, and so never during the call that caused them.
//
// When the connection ends, its open requests fail first. Meanwhile State is Disconnecting, so that nobody
// sends anything. Then State is Inited, and the event is raised.
class QuentaClient {
public:
  // Reads an answer and passes it on. If the bytes aren't valid, returns false without passing anything on.
  using AnswerCallback = std::function<bool(std::string_view payload)>;
  using ErrorCallback = std::function<void(const QuentaError&)>;
  using PushCallback = std::function<void(std::string_view payload)>;

  static constexpr double DefaultTimeout = -1;

  // Server certificates are only accepted if they come from `rootCertificate`, a certificate in PEM form. The
  // dispatcher must outlive the client.
  QuentaClient(MainThreadDispatcher& dispatcher, std::string rootCertificate);
  ~QuentaClient();
  QuentaClient(const QuentaClient&) = delete;

  Signal<QuentaNetWorkState> NetWorkStateChangedEvent;
  QuentaClientState State() const;
  // Increases with each call of Connect, to tell connections apart.
  int ConnectionNumber() const;

  // Ends with Connected or FailToConnect. Replaces an existing connection; all that is heard from the old one
  // is that its requests fail.
  void Connect(const std::string& host, int port);
  // If there is a connection, ends with Disconnected.
  void Disconnect();

  // Exactly one of the two functions will be called. The time-out is in seconds.
  void Request(std::string route, std::string payload, double timeout, AnswerCallback answered,
               ErrorCallback failed);

  // A route can have several handlers. OffRoute removes all of them.
  [[nodiscard]] Connection OnRoute(const std::string& route, PushCallback handler);
  void OffRoute(const std::string& route);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
