#include "metagame/MetagameClient.h"

#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"

namespace Skelder {

namespace {
constexpr double HealthCheckSeconds = 2;
}

void IMetagameClient::ClearCallbacks() {
  for (StateCallback* callback :
       {&ConnectedCallback, &FailureCallback, &ReconnectedCallback, &DisconnectedCallback, &KickedCallback,
        &UpdateCallback, &MaintenanceCallback})
    *callback = nullptr;
}

Connection MetagameClient::Subscribe(const std::string& route, PushCallback callback) {
  return _client ? _client->OnRoute(route, std::move(callback)) : Connection();
}
void MetagameClient::Unsubscribe(const std::string& route) {
  if (_client) _client->OffRoute(route);
}

bool MetagameClient::IsConnected() const {
  return _client && _client->State() == QuentaClientState::Connected;
}
int MetagameClient::ConnectionNumber() const {
  return _client ? _client->ConnectionNumber() : 0;
}

void MetagameClient::Connect(Operation operation) {
  if (!_client) return;
  _networkState = _client->NetWorkStateChangedEvent.Connect(
      [this, operation](QuentaNetWorkState state) { OnNetWorkState(operation, state); });
  _client->Connect(_host, _port);
}

void MetagameClient::Disconnect() {
  _networkState.Disconnect();
  ForceDisconnect();
}
void MetagameClient::ForceDisconnect() {
  if (_client) _client->Disconnect();
}
void MetagameClient::Dispose() {
  _client.reset();
}

// Copy the callback first: it may replace or clear itself, or destroy this client.
void MetagameClient::Call(const StateCallback& callback) {
  if (auto call = callback) Guarded([&] { call(*this); });
}

void MetagameClient::OnNetWorkState(Operation operation, QuentaNetWorkState state) {
  const bool isClosed =
      _client->State() == QuentaClientState::Inited || _client->State() == QuentaClientState::Disconnecting;
  switch (state) {
    case QuentaNetWorkState::FailToConnect:
      _networkState.Disconnect();
      return Call(FailureCallback);
    case QuentaNetWorkState::Connected:
      return Call(operation == Operation::Reconnect ? ReconnectedCallback : ConnectedCallback);
    case QuentaNetWorkState::Disconnected: {
      if (!isClosed) return;
      _networkState.Disconnect();
      auto reconnect = _lifetime.Bind([this] { Reconnect(); });
      Call(DisconnectedCallback);
      return reconnect();
    }
    case QuentaNetWorkState::Kicked:
      if (!isClosed) return;
      _networkState.Disconnect();
      return Call(KickedCallback);
    default:
      return;
  }
}

void MetagameClient::HealthCheck(std::function<void()> success, ErrorCallback failure) {
  auto answered = [success = std::move(success)](std::string_view) {
    if (success) success();
    return true;  // Any answer shows that the backend can be reached.
  };
  Request(std::string(Routes::HealthCheck.Name), "", HealthCheckSeconds, std::move(answered),
          std::move(failure));
}

void MetagameClient::Request(const std::string& route, std::string payload, double timeout,
                             AnswerCallback answered, ErrorCallback failed) {
  if (!_client) return;
  _client->Request(route, std::move(payload), timeout, std::move(answered),
                   [this, failed = std::move(failed)](const QuentaError& error) { OnError(error, failed); });
}

void MetagameClient::OnError(const QuentaError& error, const ErrorCallback& failed) {
  const bool needsUpdate = error.Code == QuentaCodes::NEED_UPDATE;
  if (!needsUpdate && error.Code != QuentaCodes::MAINTENANCE) {
    if (failed) failed(error);
    return;
  }
  if (!IsConnected()) return;  // The answer to another request has already led to this.
  Disconnect();
  Call(needsUpdate ? UpdateCallback : MaintenanceCallback);
}

}  // namespace Skelder
