#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Signal.h"
#include "engine/rpc/QuentaClient.h"

// The backend as the game's clients see it; MetagameClient is the real one, LocalMetagameClient the first
// run's. Whoever asks or listens uses the typed calls of metagame/Calls.h.
namespace Skelder {

// How a request for the player ends. Whoever asks may leave each of them out.
using Done = std::function<void()>;
using CodeCallback = std::function<void(const std::string& code)>;

class IMetagamePushClient {
public:
  using PushCallback = QuentaClient::PushCallback;
  virtual ~IMetagamePushClient() = default;
  [[nodiscard]] virtual Connection Subscribe(const std::string& route, PushCallback callback) = 0;
  // Drops every subscription of the route.
  virtual void Unsubscribe(const std::string& route) = 0;
};

class IMetagameClient : public IMetagamePushClient {
public:
  using AnswerCallback = QuentaClient::AnswerCallback;
  using ErrorCallback = QuentaClient::ErrorCallback;
  using StateCallback = std::function<void(IMetagameClient&)>;

  StateCallback ConnectedCallback;
  StateCallback FailureCallback;  // the connection could not be made
  StateCallback ReconnectedCallback;
  StateCallback DisconnectedCallback;  // a reconnection follows by itself
  StateCallback KickedCallback;
  StateCallback UpdateCallback;
  StateCallback MaintenanceCallback;
  void ClearCallbacks();

  virtual bool IsConnected() const = 0;
  // Tells one connection from the next.
  virtual int ConnectionNumber() const = 0;
  virtual void Connect() = 0;
  virtual void Reconnect() = 0;
  // Nothing more is heard of the connection.
  virtual void Disconnect() = 0;
  // As if the connection had been lost.
  virtual void ForceDisconnect() = 0;
  virtual void Dispose() = 0;
  virtual void HealthCheck(std::function<void()> success, ErrorCallback failure) = 0;
  // Ends in one of the two, unless the backend asks for an update or is under maintenance.
  virtual void Request(const std::string& route, std::string payload, AnswerCallback answered,
                       ErrorCallback failed) = 0;
};

}  // namespace Skelder
