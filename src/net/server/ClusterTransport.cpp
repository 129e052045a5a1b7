#include "net/server/ClusterTransport.h"

#include <thread>

#include "engine/rpc/ClusterClient.h"

namespace Skelder {

ClusterTransport::~ClusterTransport() {
  std::unique_lock lock(_lock);
  _ended.wait(lock, [this] { return _running == 0; });
}

void ClusterTransport::SetAddress(const std::string& serverId, const std::string& host, int port) {
  std::lock_guard lock(_lock);
  _addresses[serverId] = {host, port};
}

Answer<ClusterReply> ClusterTransport::Call(const std::string& serverId, const Route& route,
                                            std::string request, uint64_t callId) {
  Address address;
  {
    std::lock_guard lock(_lock);
    address = _addresses[serverId];
    _running++;
  }
  Answer<ClusterReply> answer;
  std::thread([this, address, text = route.ToString(), request = std::move(request), callId,
               answer]() mutable {
    ClusterReply reply;
    try {
      reply.Payload =
          ClusterClient(address.Host, address.Port).Call(text, std::move(request), _timeoutSeconds, callId);
    } catch (const std::exception& error) {
      reply.Error = error.what();
    }
    // The answer belongs to the world's thread; this one only carries it there.
    _world.Dispatcher.Dispatch([answer = std::move(answer), reply = std::move(reply)] { answer.Set(reply); });
    std::lock_guard lock(_lock);
    _running--;
    _ended.notify_all();
  }).detach();
  return answer;
}

}  // namespace Skelder
