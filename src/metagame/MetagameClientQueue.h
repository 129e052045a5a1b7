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
  int SentOn = 0;  // the connection that carries it; 0 while it waits
};

// Keeps the player's changes in order: one queued request is on its way at a time. Requests made while the
// connection is down, or before the reload that follows a reconnection, wait for ResumeRequests.
//
// Each request ends once in its answer or its failure. Only one whose failure has neither a code nor a reason
// is tried again after the next resume, and may report again.
class MetagameClientQueue {
public:
  explicit MetagameClientQueue(IMetagameClient& client) : _client(client) {}

  // metagame/Calls.h has the typed form.
  void Request(const RouteRules& route, std::string payload, IMetagameClient::AnswerCallback answered,
               IMetagameClient::ErrorCallback failed);
  // Forgets all of them without a word.
  void ClearAllRequests();
  // After each reload that follows a reconnection.
  void ResumeRequests();
  // The connection that the caches were loaded over.
  int OpenConnection() const { return _openConnection; }

private:
  bool CanSend() const;
  void Send(MetagameClientQueueRequest& request);
  void SendNext();
  MetagameClientQueueRequest* Find(int identifier);
  void Finish(int identifier);
  bool OnAnswer(int identifier, std::string_view payload);
  void OnFailure(int identifier, const QuentaError& error);
  void FlushQueue(int except);

  IMetagameClient& _client;
  int _counter = 0;
  int _openConnection = 1;
  std::deque<MetagameClientQueueRequest> _requestQueue;
  std::map<int, MetagameClientQueueRequest> _independentRequests;
  Lifetime _lifetime;
};

}  // namespace Skelder
