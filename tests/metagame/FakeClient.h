#pragma once

#include <map>
#include <string>
#include <vector>

#include "metagame/IMetagameClient.h"

namespace Skelder {

// A backend whose answers come from the test.
struct FakeClient final : IMetagameClient {
  struct Sent {
    std::string Route, Payload;
    AnswerCallback Answered;
    ErrorCallback Failed;
  };
  std::vector<Sent> Requests;
  bool Connected = true;
  int Number = 1;
  int Drops = 0;  // how often the connection was closed by force

  Connection Subscribe(const std::string& route, PushCallback callback) override {
    return _pushes[route].Connect(std::move(callback));
  }
  void Unsubscribe(const std::string& route) override { _pushes.erase(route); }
  bool IsConnected() const override { return Connected; }
  int ConnectionNumber() const override { return Number; }
  void Connect() override {
    Connected = true;
    Number++;
  }
  void Reconnect() override { Connect(); }
  void Disconnect() override { Connected = false; }
  void ForceDisconnect() override {
    Connected = false;
    Drops++;
  }
  void Dispose() override {}
  void HealthCheck(std::function<void()> success, ErrorCallback) override { success(); }
  void Request(const std::string& route, std::string payload, AnswerCallback answered,
               ErrorCallback failed) override {
    Requests.push_back({route, std::move(payload), std::move(answered), std::move(failed)});
  }

  bool Answer(size_t request, const std::string& payload = "") {
    return AnswerCallback(Requests.at(request).Answered)(payload);
  }
  void Fail(size_t request, const std::string& code, const std::string& message = "") {
    ErrorCallback(Requests.at(request).Failed)({code, message, {}});
  }
  // Sends a push. The route is the one that Subscribe has used.
  void Push(const std::string& route, const std::string& payload) { _pushes[route](payload); }

private:
  std::map<std::string, Signal<std::string_view>> _pushes;
};

}  // namespace Skelder
