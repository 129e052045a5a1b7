#include "metagame/MetagameClientQueue.h"

#include <algorithm>
#include <utility>

namespace Skelder {

void MetagameClientQueue::Request(const RouteRules& route, std::string payload,
                                  IMetagameClient::AnswerCallback answered,
                                  IMetagameClient::ErrorCallback failed) {
  MetagameClientQueueRequest request{++_counter, route, std::move(payload), std::move(answered),
                                     std::move(failed)};
  if (route.Sent == Sending::Queued) {
    _requestQueue.push_back(std::move(request));
    SendNext();
  } else {
    auto& kept = _independentRequests[request.Identifier] = std::move(request);
    if (CanSend()) Send(kept);
  }
}

void MetagameClientQueue::ClearAllRequests() {
  _requestQueue.clear();
  _independentRequests.clear();
}

void MetagameClientQueue::ResumeRequests() {
  if (!_client.IsConnected()) return;
  _openConnection = _client.ConnectionNumber();
  SendNext();
  for (auto& [identifier, request] : _independentRequests)
    if (request.SentOn == 0 && CanSend()) Send(request);
}

// On a new connection, requests wait until the caches are reloaded, because the backend doesn't know the
// player before the login. On the first connection there can't be any requests earlier, because its load
// creates the caches.
bool MetagameClientQueue::CanSend() const {
  return _client.IsConnected() && _client.ConnectionNumber() == _openConnection;
}

void MetagameClientQueue::SendNext() {
  if (!_requestQueue.empty() && _requestQueue.front().SentOn == 0 && CanSend()) Send(_requestQueue.front());
}

void MetagameClientQueue::Send(MetagameClientQueueRequest& request) {
  request.SentOn = _client.ConnectionNumber();
  const int identifier = request.Identifier;
  _client.Request(
      std::string(request.Route.Name), request.Payload,
      _lifetime.Bind([this, identifier](std::string_view payload) { return OnAnswer(identifier, payload); }),
      _lifetime.Bind([this, identifier](const QuentaError& error) { OnFailure(identifier, error); }));
}

MetagameClientQueueRequest* MetagameClientQueue::Find(int identifier) {
  if (auto found = _independentRequests.find(identifier); found != _independentRequests.end())
    return &found->second;
  auto queued = std::find_if(_requestQueue.begin(), _requestQueue.end(),
                             [&](const auto& request) { return request.Identifier == identifier; });
  return queued == _requestQueue.end() ? nullptr : &*queued;
}

void MetagameClientQueue::Finish(int identifier) {
  _independentRequests.erase(identifier);
  std::erase_if(_requestQueue, [&](const auto& request) { return request.Identifier == identifier; });
  SendNext();
}

// The callbacks of a request may clear the queue, or destroy it together with the whole game.

bool MetagameClientQueue::OnAnswer(int identifier, std::string_view payload) {
  const MetagameClientQueueRequest* request = Find(identifier);
  if (!request) return true;
  auto finish = _lifetime.Bind([this, identifier] { Finish(identifier); });
  auto answered = request->Answered;
  bool isRead = true;
  Guarded([&] { isRead = answered(payload); });
  if (isRead) finish();
  return isRead;
}

void MetagameClientQueue::OnFailure(int identifier, const QuentaError& error) {
  MetagameClientQueueRequest* request = Find(identifier);
  if (!request) return;
  const bool isQueued = request->Route.Sent == Sending::Queued;
  const int sentOn = std::exchange(request->SentOn, 0);
  const auto failed = request->Failed;

  if (request->Route.Failures == Failing::NotHandled) {
    Finish(identifier);
    // If the connection was lost, the reload takes back the changes that wait behind this request.
    if (isQueued && !CanSend())
      FailWaiting([](const RouteRules& route) { return route.Failures == Failing::Handled; });
  } else {
    // Drop only the connection that has carried the request. There may be a newer one by now.
    if (_client.ConnectionNumber() == sentOn) _client.ForceDisconnect();
    const bool isFinal = !error.Code.empty() || error.Msg.find("500") != std::string::npos ||
                         error.Msg.find("400") != std::string::npos;
    if (isFinal && isQueued) {
      _requestQueue.pop_front();
      // The requests behind this one rely on its change.
      FailWaiting([](const RouteRules&) { return true; });
    } else if (isFinal) {
      _independentRequests.erase(identifier);
    }
  }
  if (failed) failed(error);
}

void MetagameClientQueue::FailWaiting(bool (*isLost)(const RouteRules&)) {
  const auto waiting = std::exchange(_requestQueue, {});
  for (const auto& request : waiting)
    if (!isLost(request.Route)) _requestQueue.push_back(request);
  for (const auto& request : waiting)
    if (isLost(request.Route) && request.Failed) Guarded([&] { request.Failed({}); });
}

}  // namespace Skelder
