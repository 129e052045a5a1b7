#include "net/server/ClusterTransport.h"

#include <thread>

#include "engine/LogLimit.h"
#include "engine/cluster/QuentaCluster.h"

namespace Skelder {

ClusterTransport::~ClusterTransport() {
  std::unique_lock lock(_lock);
  _ended.wait(lock, [this] { return _running == 0; });
}

Answer<ClusterReply> ClusterTransport::Call(std::vector<std::string> serverIds, const Route& route,
                                            std::string request, uint64_t callId) {
  {
    std::lock_guard lock(_lock);
    _running++;
  }
  Answer<ClusterReply> answer;
  std::thread([this, ids = std::move(serverIds), text = route.ToString(), request = std::move(request),
               callId, answer]() mutable {
    ClusterReply reply = CallNow(ids, text, request, callId);
    // Hand the reply over to the world's thread.
    _world.Dispatcher.Dispatch([answer = std::move(answer), reply = std::move(reply)] { answer.Set(reply); });
    std::lock_guard lock(_lock);
    _running--;
    _ended.notify_all();
  }).detach();
  return answer;
}

ClusterReply ClusterTransport::CallNow(const std::vector<std::string>& serverIds, const std::string& route,
                                       const std::string& request, uint64_t callId) {
  std::string lastError;
  for (const std::string& id : serverIds) {
    try {
      return {_cluster.Rpc(id, route, request, callId), ""};
    } catch (const ClusterError& error) {
      lastError = error.what();
      static LogLimit failures;
      failures.Log(LogWarning, "The backend " + id + " doesn't help: " + lastError);
    }
  }
  return {"", lastError};
}

}  // namespace Skelder
