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

// The parts of which a match is made. Whoever sets it up keeps sharing them.
struct MatchSetup {
  std::shared_ptr<Skelder::GameConfig> GameConfig;
  std::shared_ptr<Skelder::GameObjectFactory> GameObjectFactory;
  // None where players carry no items.
  std::shared_ptr<IGameplayAttributesFactory> GameplayAttributesFactory;
  std::shared_ptr<MatchRefereeHolder> RefereeHolder;
  // One of them, or both for a match inside the client.
  std::shared_ptr<GameNetworkClient> Client;
  std::shared_ptr<GameNetworkServer> Server;
  // Whether this server obeys the commands that are there for testing.
  bool CheatsEnabled = false;
};

// The hub of the match in progress: one in each world, for one match after another. Each fixed step runs the
// loop's observers, then the inputs that are due, then one collision step.
class GameCore final : public Singleton<GameCore>, public IFrameObserver, public IFixedStepObserver {
public:
  // The core of a world; every component of the match reaches it as Core().
  static GameCore& Of(World& world);

  // Not inside a pass.
  void Setup(MatchSetup setup);
  // Inside a pass it takes effect when the step or frame is over; the rest of the pass, the inputs and the
  // collision step are skipped.
  void ShutDown();
  // Between a set-up and the shut-down.
  bool IsRunning() const { return _enabled; }

  bool IsClient() const { return Match.Client != nullptr; }
  bool IsServer() const { return Match.Server != nullptr; }

  // Registers a component with each list whose observer interface it implements. Without a match it does
  // nothing, and nothing is remembered.
  void AddObserver(Component& component);
  void RemoveObserver(Component& component);

  // Of the match in progress. Once it is over they stay until the next one, standing still, for what it
  // leaves in the scenes and for messages that come late.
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
