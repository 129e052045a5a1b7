/*
 * Runs a server and a client in one process and joins them through GameCore. The constructor
 * starts the server, connects the client and hands both to the core; Begin then loads the biome,
 * spawns the first objects and starts the client. AddStroller puts further characters into the
 * running match, each moved by a Stroller on the fixed update. The destructor shuts the core down
 * before it stops the two ends.
 */
#include "client/LocalMatch.h"

#include "characters/MainPlayerHolder.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "input/GameInputs.h"
#include "match/BiomeManager.h"
#include "match/GameObjectFactory.h"
#include "match/PathFindingController.h"
#include "match/PhysicsHelper.h"
#include "net/GameNetworkClient.h"
#include "net/GameNetworkServer.h"
#include "net/ServerSpawnController.h"
#include "presentation/MatchPresentation.h"

namespace Skelder {

namespace {

// Walks from place to place, and looks around in between.
class Stroller final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void FixedUpdateLoop() override {
    Random& random = GetWorld().Simulation;
    auto& way = *Get<PathFindingController>();
    if (_rest > 0) {
      _rest--;
      return;
    }
    constexpr float arrived = 0.7f, reach = 9;
    // The last test gives up on a target that isn't reached within 600 steps, so a blocked
    // stroller doesn't push on forever. It counts only when the first two tests fail, that is,
    // while really walking.
    if (!way.HasPath() || way.DistanceToTarget() < arrived || ++_walked > 600) {
      _walked = 0;
      _rest = random.Range(20, 200);
      // The target is set now, but walking waits until _rest has run down. Points are chosen
      // around _home rather than the current position, so a stroller doesn't drift away over time.
      way.SetTarget(PhysicsHelper::GetRandomPointInPlane(GetWorld(), _home, reach));
      return;
    }
    Vec2 direction = way.GetMoveDirection();
    // Without a direction no move is sent in this step.
    if (direction != Vec2{}) Get<MovementController>()->Move(MoveGameInput(direction, Tick()));
  }

protected:
  // The place where the object starts stays the centre of its walks.
  void StartCallback() override { _home = GetObject().Position(); }

private:
  Vec3 _home;
  int _rest = 0, _walked = 0;
};

}  // namespace

// MainPlayer is declared before Spawner in the class, so it is already constructed when Spawner
// receives it. Keep that order.
LocalMatch::LocalMatch(World& world, std::shared_ptr<GameConfig> config, const LocalPlayer& player)
    : MainPlayer(world),
      Spawner(world, MainPlayer),
      _world(world),
      _config(std::move(config)),
      _refereeHolder(std::make_shared<MatchRefereeHolder>(MatchType::LocalSolo)) {
  // Mocks take the place of the matchmaker, the cluster and the room service. The player enters
  // the match through the cluster mock, and the client below signs in with the same Id.
  auto server = std::make_shared<GameNetworkServer>(world, std::make_shared<MockMatchmakerClient>(),
                                                    std::make_shared<MockClusterServer>(player),
                                                    std::make_shared<MockQuentaRoomRemote>());
  constexpr uint16_t anyPort = 0;
  if (!server->StartServer(anyPort, true)) throw std::runtime_error("the match can't be started");
  auto client = std::make_shared<GameNetworkClientLocal>(world, PlayerCredentials{"", player.Id});
  client->Connect();
  GameCore& core = GameCore::Of(world);
  core.Setup({.GameConfig = _config,
              .GameObjectFactory = std::make_shared<GameObjectFactory>(world, *_config),
              .RefereeHolder = _refereeHolder,
              .Client = client,
              .Server = server});
}

void LocalMatch::Begin() {
  GameCore& core = GameCore::Of(_world);
  core.BiomeManager->LoadBiome();
  // Set before anything is spawned here, so that the first objects can be shown too.
  Spawner.Presentation = [screen = MatchOnScreen{MainPlayer}](const std::string& name, SceneObject& object) {
    ShowObject(name, object, screen);
  };
  Spawner.RegisterSpawnablePrefabs(_config->CharactersConfig);
  _spawnerServer =
      std::make_unique<MatchSpawnerServer>(_world, *core.Match.GameObjectFactory, *_refereeHolder);
  _spawnerServer->SpawnInitialObjects();
  // Comes last, when the prefabs are registered and the initial objects exist.
  core.Match.Client->Start();
}

LocalMatch::~LocalMatch() {
  GameCore& core = GameCore::Of(_world);
  // These copies keep both ends alive through ShutDown, whatever the core releases there, so that
  // they can still be stopped afterwards.
  auto client = core.Match.Client;
  auto server = core.Match.Server;
  core.ShutDown();
  if (client) client->Stop();
  if (server) server->StopServer();
}

void LocalMatch::AddStroller(const std::string& character, Vec3 near) {
  Vec3 place = PhysicsHelper::GetRandomPointInPlane(_world, near, 7);
  SceneObject& player = GameCore::Of(_world).Match.GameObjectFactory->CreateLobbyPlayer(
      {character, character, character, "", 0, 0, 1}, place);
  // Stroller fetches the path finder from its own object in every step, so both belong on the
  // player before it is spawned.
  player.Add<PathFindingController>();
  player.Add<Stroller>();
  ServerSpawnController::Of(_world).SpawnObject(player);
  _refereeHolder->MatchReferee()->AddPlayer(player, nullptr);
}

}  // namespace Skelder
