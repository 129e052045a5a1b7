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

// The name of an operation in the cluster, such as "metagame.playerRemote.playerEnterRoom".
struct Route {
  std::string SvType, Service, Method;

  // Reads a name with three parts, or two if the server type is left out. Throws std::invalid_argument.
  static Route FromString(std::string_view text);
  std::string ToString() const;
};

// The result of a call: the bytes of a message, or an error.
struct ClusterReply {
  std::string Payload;
  std::string Error;  // "" for success
};

// Returns a new id for a call, by which the backend recognises repetitions. Never returns 0, which means no
// id.
uint64_t NewCallId();

// The match server's connection to the backend. Calls never block, so the match goes on while the backend
// answers.
//
// A player's result (metagame.matchRemote.playerExitRoom) must not get lost and must not count twice. The
// sender creates a `NewCallId()` for each result. It repeats the call with the same id and request until the
// backend confirms it: 2 seconds after any answer other than "QZR-200", or after the time-out. The backend
// stores one result for each match that a player has entered, and confirms repetitions without storing them.
// Two results with equal numbers but different ids are two results.
class IClusterServerInterface {
public:
  virtual ~IClusterServerInterface() = default;
  // Adds a usable backend server. Can be called from any thread.
  virtual void AddServer(const std::string& id) = 0;
  virtual void RemoveServer(const std::string& id) = 0;
  // `ready` is called once, as soon as there is a usable server.
  virtual void SetReady(std::function<void()> ready) = 0;
  // The reply arrives on the world's thread, possibly before this function returns.
  virtual Answer<ClusterReply> RPC(const Route& route, std::string request, uint64_t callId = 0) = 0;
};

void LogFailedCall(const Route& route, const ClusterReply& reply);

// Returns the protobuf message in a reply, or null if the call failed. Failures are logged.
template <class Message>
std::shared_ptr<const Message> ReadReply(const Route& route, const ClusterReply& reply) {
  auto message = std::make_shared<Message>();
  if (reply.Error.empty() && message->ParseFromString(reply.Payload)) return message;
  LogFailedCall(route, reply);
  return nullptr;
}

// Carries calls between servers. Each transport of the cluster implements it.
class IClusterTransport {
public:
  virtual ~IClusterTransport() = default;
  // Calls these servers one after another until one of them succeeds.
  virtual Answer<ClusterReply> Call(std::vector<std::string> serverIds, const Route& route,
                                    std::string request, uint64_t callId) = 0;
};

// The cluster of a dedicated server. A call goes to any of the present backend servers, and to another one if
// the first fails.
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
  mutable std::mutex _lock;  // servers are added and removed on another thread
  std::vector<std::string> _validServers;
  std::function<void()> _ready;
};

}  // namespace Skelder
