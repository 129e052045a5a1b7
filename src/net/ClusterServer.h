#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Routine.h"

namespace Skelder {

// Names an operation of the cluster: "metagame.playerRemote.playerEnterRoom".
struct Route {
  std::string SvType, Service, Method;

  // Three parts, or two without the server type. Throws std::invalid_argument.
  static Route FromString(std::string_view text);
  std::string ToString() const;
};

// The outcome of a call: a message's bytes, or what went wrong.
struct ClusterReply {
  std::string Payload;
  std::string Error;  // "" when all is well
};

// Names one call for good, so that the backend knows its repetition. Never 0, which names none.
uint64_t NewCallId();

// A match server's way to the backend. Never blocks: a match goes on while the backend thinks.
//
// A player's result (metagame.matchRemote.playerExitRoom) may not get lost and may not count twice. Whoever
// sends it draws a `NewCallId()` together with the result and calls again with the same id and the same
// request, 2 s after an answer that is no "QZR-200" or after the time-out, until the backend acknowledges it.
// The backend books one result for each match that the player has entered and acknowledges a repetition
// without booking it. Two results with equal numbers but different ids are both true.
class IClusterServerInterface {
public:
  virtual ~IClusterServerInterface() = default;
  // The usable backend servers. From any thread.
  virtual void AddServer(const std::string& id) = 0;
  virtual void RemoveServer(const std::string& id) = 0;
  // Runs once, when there is a usable server; at once if there is.
  virtual void SetReady(std::function<void()> ready) = 0;
  // The reply is set on the world's thread, possibly before this returns.
  virtual Answer<ClusterReply> RPC(const Route& route, std::string request, uint64_t callId = 0) = 0;
};

// The protobuf message of a reply; null when the call failed, which is logged.
template <class Message>
std::shared_ptr<const Message> ReadReply(const Route& route, const ClusterReply& reply) {
  auto message = std::make_shared<Message>();
  if (reply.Error.empty() && message->ParseFromString(reply.Payload)) return message;
  LogError(route.ToString() + " failed: " + (reply.Error.empty() ? "the answer can't be read" : reply.Error));
  return nullptr;
}

// Carries calls between servers. Each transport of the cluster implements it.
class IClusterTransport {
public:
  virtual ~IClusterTransport() = default;
  // Calls the first of these servers that can be reached.
  virtual Answer<ClusterReply> Call(std::vector<std::string> serverIds, const Route& route,
                                    std::string request, uint64_t callId) = 0;
};

// The dedicated server's: any one of the backend servers that are there now, or another if that has just
// died.
class QuentaClusterServer final : public IClusterServerInterface {
public:
  QuentaClusterServer(IClusterTransport& transport, Random& random)
      : _transport(transport), _random(random) {}

  void AddServer(const std::string& id) override;
  void RemoveServer(const std::string& id) override;
  bool IsReady() const;
  void SetReady(std::function<void()> ready) override;
  Answer<ClusterReply> RPC(const Route& route, std::string request, uint64_t callId = 0) override;

private:
  IClusterTransport& _transport;
  Random& _random;
  mutable std::mutex _lock;  // discovery reports on a thread of its own
  std::vector<std::string> _validServers;
  std::function<void()> _ready;
};

}  // namespace Skelder
