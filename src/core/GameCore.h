#pragma once

#include <memory>

#include "core/GameLoop.h"
#include "core/GamePhysics.h"
#include "core/Singleton.h"

namespace Skelder {

class BiomeManager;
class GameConfig;
class GameInputProcessor;
class GameNetworkClient;
class GameNetworkServer;
class GameObjectFactory;
class IGameplayAttributesFactory;
class MatchRefereeHolder;
class NetworkStatusManager;

// The parts of a match. They are shared with the code that sets the match up.
struct MatchSetup {
  std::shared_ptr<Skelder::GameConfig> GameConfig;
  std::shared_ptr<Skelder::GameObjectFactory> GameObjectFactory;
  // null if players have no items
  std::shared_ptr<IGameplayAttributesFactory> GameplayAttributesFactory;
  std::shared_ptr<MatchRefereeHolder> RefereeHolder;
  // A client has a Client, a server a Server, and a match inside the client both.
  std::shared_ptr<GameNetworkClient> Client;
  std::shared_ptr<GameNetworkServer> Server;
  // true if this server accepts the commands for testers
  bool CheatsEnabled = false;
};

// The centre of the running match. There is one in each world, for all its matches. On each fixed step it
// calls the loop's observers, then carries out the inputs that are due, and then runs the collision step.
class GameCore final : public Singleton<GameCore>, public IFrameObserver, public IFixedStepObserver {
public:
  // Returns the core of a world. Components of a match reach it as Core().
  static GameCore& Of(World& world);

  // Must not be called while the loop calls its observers.
  void Setup(MatchSetup setup);
  // If called while the loop calls its observers, the match ends after the current step or frame. The
  // remaining observers, the inputs and the collision step are skipped.
  void ShutDown();
  // true from Setup to ShutDown
  bool IsRunning() const { return _enabled; }

  bool IsClient() const { return Match.Client != nullptr; }
  bool IsServer() const { return Match.Server != nullptr; }

  // Registers a component for each observer interface that it implements. Does nothing if no match is
  // running.
  void AddObserver(Component& component);
  void RemoveObserver(Component& component);

  // The parts of the running match. After its end they stay until the next match, because some objects and
  // late messages still need them.
  MatchSetup Match;
  std::unique_ptr<Skelder::GameLoop> GameLoop;
  std::unique_ptr<Skelder::GameInputProcessor> GameInputProcessor;
  std::unique_ptr<Skelder::GamePhysics> GamePhysics;
  std::unique_ptr<Skelder::NetworkStatusManager> NetworkStatusManager;
  std::unique_ptr<Skelder::BiomeManager> BiomeManager;

  ~GameCore() override;

protected:
  void OnFrame() override;
  void OnFixedStep() override;

private:
  void EndMatch();
  void CheckNetwork();
  template <class Pass>
  void Run(Pass&& pass);

  bool _enabled = false;
  bool _inPass = false;
};

}  // namespace Skelder
