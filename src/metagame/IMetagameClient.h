#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Signal.h"
#include "engine/rpc/QuentaClient.h"

// The game's connection to the backend. MetagameClient is the real one; LocalMetagameClient replaces it
// during a player's first run. Use the typed calls of metagame/Calls.h to send requests and to listen.
namespace Skelder {

// Callbacks for the result of a request. Each of them may be empty.
using Done = std::function<void()>;
using CodeCallback = std::function<void(const std::string& code)>;

// Whether the backend may have carried out a request that failed with this code, because only the answer was
// lost. The reload shows it.
inline bool IsUncertain(std::string_view code) {
  return code.starts_with("YQV-");
}

class IMetagamePushClient {
public:
  using PushCallback = QuentaClient::PushCallback;
  virtual ~IMetagamePushClient() = default;
  [[nodiscard]] virtual Connection Subscribe(const std::string& route, PushCallback callback) = 0;
  // Removes all subscriptions of the route.
  virtual void Unsubscribe(const std::string& route) = 0;
};

class IMetagameClient : public IMetagamePushClient {
public:
  using AnswerCallback = QuentaClient::AnswerCallback;
  using ErrorCallback = QuentaClient::ErrorCallback;
  using StateCallback = std::function<void(IMetagameClient&)>;

  StateCallback ConnectedCallback;
  StateCallback FailureCallback;  // Called when the connection could not be made.
  StateCallback ReconnectedCallback;
  // Called when the connection was lost. The client then connects again by itself.
  StateCallback DisconnectedCallback;
  StateCallback KickedCallback;
  StateCallback UpdateCallback;
  StateCallback MaintenanceCallback;
  void ClearCallbacks();

  virtual bool IsConnected() const = 0;
  // Changes with each new connection.
  virtual int ConnectionNumber() const = 0;
  virtual void Connect() = 0;
  virtual void Reconnect() = 0;
  // Closes the connection without calling any callback.
  virtual void Disconnect() = 0;
  // Closes the connection as if it had been lost.
  virtual void ForceDisconnect() = 0;
  virtual void Dispose() = 0;
  virtual void HealthCheck(std::function<void()> success, ErrorCallback failure) = 0;
  // Calls one of the two callbacks, unless the backend demands an update of the game or is under maintenance.
  virtual void Request(const std::string& route, std::string payload, AnswerCallback answered,
                       ErrorCallback failed) = 0;
};

}  // namespace Skelder
