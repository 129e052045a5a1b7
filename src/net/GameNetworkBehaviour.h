#pragma once

#include "core/GameBehaviour.h"
#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

// The base class of the match's networked components. engine/net/NetworkBehaviour.h explains what such a
// component consists of.
class GameNetworkBehaviour : public MatchBehaviour<NetworkBehaviour> {
public:
  // Server only: true if the object belongs to a client that can receive calls.
  bool ConnectionReady() const { return NetworkConnection::IsReady(ConnectionToClient()); }

  // Each handler is called once when the component has started in that role, or at once if it already has.
  void AddStartClientHandler(Handler handler) { _startClient.Add(GetObject(), std::move(handler)); }
  void AddStartServerHandler(Handler handler) { _startServer.Add(GetObject(), std::move(handler)); }
  void AddStartLocalPlayerHandler(Handler handler) { _startLocalPlayer.Add(GetObject(), std::move(handler)); }

  // Server only: destroys the object here and on all clients. Does nothing on a client.
  void Unspawn();
  void UnspawnAfterDelay(float seconds);

protected:
  // These are called after AwakeCallback and before StartCallback.
  virtual void StartServerCallback() {}
  virtual void StartClientCallback() {}
  virtual void StartLocalPlayerCallback() {}

  // the server has removed the object, so its routines should end
  bool _unspawned = false;

private:
  void OnStartServer() final;
  void OnStartClient() final;
  void OnStartLocalPlayer() final;
  void BeforeStart() final { SetHookGuard(false); }

  StartHandlers _startClient, _startServer, _startLocalPlayer;
};

// Return the spawned object with this id in this process, or one of its components, or null.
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
