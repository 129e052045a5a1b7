#pragma once

#include "core/GameCore.h"
#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

// The base of the match's networked components: takes part in the match's loop from its Start on, while
// enabled, and tells others of its starts whichever order they come in. What a component is made of stands in
// engine/net/NetworkBehaviour.h.
class GameNetworkBehaviour : public NetworkBehaviour {
public:
  using Handler = std::function<void(SceneObject&)>;

  GameCore& Core() const;
  Skelder::Tick Tick() const { return Core().GameLoop->Tick(); }
  int32_t TickLerp() const { return Core().GameLoop->TickLerp(); }
  int32_t Lerp() const { return Core().GameLoop->Lerp(); }

  // Server: the object belongs to a client that takes remote calls.
  bool ConnectionReady() const { return NetworkConnection::IsReady(ConnectionToClient()); }

  // Each runs once, when that start has happened; at once if it has.
  void AddStartHandler(Handler handler) { _start.Add(*this, std::move(handler)); }
  void AddStartClientHandler(Handler handler) { _startClient.Add(*this, std::move(handler)); }
  void AddStartServerHandler(Handler handler) { _startServer.Add(*this, std::move(handler)); }
  void AddStartLocalPlayerHandler(Handler handler) { _startLocalPlayer.Add(*this, std::move(handler)); }

  // Server: destroys the object here and on every client. Elsewhere nothing.
  void Unspawn();
  void UnspawnAfterDelay(float seconds);

protected:
  // For derived components, in this order: created, the network starts, started.
  virtual void AwakeCallback() {}
  virtual void StartServerCallback() {}
  virtual void StartClientCallback() {}
  virtual void StartLocalPlayerCallback() {}
  virtual void StartCallback() {}

  // A derived class that overrides these calls them.
  void Awake() override { AwakeCallback(); }
  void OnEnable() override;
  void Start() override;
  void OnDisable() override;

  // The server has removed the object: what still runs has nothing more to do.
  bool _unspawned = false;

private:
  class StartHandlers {
  public:
    void Add(GameNetworkBehaviour& owner, Handler handler);
    void Run(GameNetworkBehaviour& owner);

  private:
    std::vector<Handler> _waiting;
    bool _hasStarted = false;
  };

  void OnStartServer() final;
  void OnStartClient() final;
  void OnStartLocalPlayer() final;

  StartHandlers _start, _startClient, _startServer, _startLocalPlayer;
  mutable GameCore* _core = nullptr;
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
