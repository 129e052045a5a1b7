#pragma once

#include "core/GameBehaviour.h"
#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

// The base of the match's networked components. What a component is made of stands in
// engine/net/NetworkBehaviour.h.
class GameNetworkBehaviour : public MatchBehaviour<NetworkBehaviour> {
public:
  // Server: the object belongs to a client that takes remote calls.
  bool ConnectionReady() const { return NetworkConnection::IsReady(ConnectionToClient()); }

  // Each runs once, when that start has happened; at once if it has.
  void AddStartClientHandler(Handler handler) { _startClient.Add(GetObject(), std::move(handler)); }
  void AddStartServerHandler(Handler handler) { _startServer.Add(GetObject(), std::move(handler)); }
  void AddStartLocalPlayerHandler(Handler handler) { _startLocalPlayer.Add(GetObject(), std::move(handler)); }

  // Server: destroys the object here and on every client. Elsewhere nothing.
  void Unspawn();
  void UnspawnAfterDelay(float seconds);

protected:
  // The starts of the network come between AwakeCallback and StartCallback.
  virtual void StartServerCallback() {}
  virtual void StartClientCallback() {}
  virtual void StartLocalPlayerCallback() {}

  // The server has removed the object: what still runs has nothing more to do.
  bool _unspawned = false;

private:
  void OnStartServer() final;
  void OnStartClient() final;
  void OnStartLocalPlayer() final;
  void BeforeStart() final { SetHookGuard(false); }

  StartHandlers _startClient, _startServer, _startLocalPlayer;
};

// The spawned object with this id in this process, or its component of a type; null when there is none.
namespace GameNetworkHelper {
inline SceneObject* GetObjectFromNetIdValue(World& world, NetId id) {
  return Network::Of(world).FindObject(id);
}
template <class T>
T* GetObjectFromNetIdValue(World& world, NetId id) {
  return Network::Of(world).Find<T>(id);
}
}  // namespace GameNetworkHelper

}  // namespace Skelder
