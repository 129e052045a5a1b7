#pragma once

#include <deque>
#include <map>
#include <string>

#include "engine/Lifetime.h"
#include "metagame/IMetagameClient.h"
#include "metagame/Routes.h"

namespace Skelder {

struct MetagameClientQueueRequest {
  int Identifier = 0;
  RouteRules Route;
  std::string Payload;
  IMetagameClient::AnswerCallback Answered;
  IMetagameClient::ErrorCallback Failed;
  int SentOn = 0;  // the number of the connection that has carried the request; 0 while it waits
};

// Keeps the player's changes in order: it sends one queued request at a time. Requests wait for
// ResumeRequests if the connection is down, or if it is new and the caches are not reloaded yet.
//
// Each request ends once, with its answer or its failure. If the connection is lost, the changes that wait
// behind a request fail with it, because the reload takes them back on the device. Only a request that fails
// without a code and a reason is sent again after the next ResumeRequests, and may call its callbacks again.
class MetagameClientQueue {
public:
  explicit MetagameClientQueue(IMetagameClient& client) : _client(client) {}

  // Use the typed form in metagame/Calls.h.
  void Request(const RouteRules& route, std::string payload, IMetagameClient::AnswerCallback answered,
               IMetagameClient::ErrorCallback failed);
  // Drops all requests without calling their callbacks.
  void ClearAllRequests();
  // Called after the caches were reloaded on a new connection.
  void ResumeRequests();
  // Whether the client is connected and the caches were loaded on this connection.
  bool CanSend() const;
  // The number of the connection on which the caches were loaded.
  int OpenConnection() const { return _openConnection; }

private:
  void Send(MetagameClientQueueRequest& request);
  void SendNext();
  MetagameClientQueueRequest* Find(int identifier);
  void Finish(int identifier);
  bool OnAnswer(int identifier, std::string_view payload);
  void OnFailure(int identifier, const QuentaError& error);
  // Removes the queued requests with such routes, and tells their callers.
  void FailWaiting(bool (*isLost)(const RouteRules&));

  IMetagameClient& _client;
  int _counter = 0;
  int _openConnection = 1;
  std::deque<MetagameClientQueueRequest> _requestQueue;
  std::map<int, MetagameClientQueueRequest> _independentRequests;
  Lifetime _lifetime;
};

}  // namespace Skelder
