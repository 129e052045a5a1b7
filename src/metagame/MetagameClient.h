#pragma once

#include <memory>

#include "engine/Lifetime.h"
#include "metagame/IMetagameClient.h"

namespace Skelder {

// The game's only connection to the backend. After a loss, the client connects again once by itself.
class MetagameClient final : public IMetagameClient {
public:
  MetagameClient(std::string host, int port, std::unique_ptr<QuentaClient> client)
      : _host(std::move(host)), _port(port), _client(std::move(client)) {}

  Connection Subscribe(const std::string& route, PushCallback callback) override;
  void Unsubscribe(const std::string& route) override;

  bool IsConnected() const override;
  int ConnectionNumber() const override;
  void Connect() override { Connect(Operation::Connect); }
  void Reconnect() override { Connect(Operation::Reconnect); }
  void Disconnect() override;
  void ForceDisconnect() override;
  void Dispose() override;
  void HealthCheck(std::function<void()> success, ErrorCallback failure) override;
  void Request(const std::string& route, std::string payload, AnswerCallback answered,
               ErrorCallback failed) override {
    Request(route, std::move(payload), QuentaClient::DefaultTimeout, std::move(answered), std::move(failed));
  }
  void Request(const std::string& route, std::string payload, double timeout, AnswerCallback answered,
               ErrorCallback failed);

private:
  enum class Operation { Connect, Reconnect };
  void Connect(Operation operation);
  void OnNetWorkState(Operation operation, QuentaNetWorkState state);
  void OnError(const QuentaError& error, const ErrorCallback& failed);
  void Call(const StateCallback& callback);

  const std::string _host;
  const int _port;
  std::unique_ptr<QuentaClient> _client;  // null after Dispose
  Connection _networkState;
  Lifetime _lifetime;
};

}  // namespace Skelder
