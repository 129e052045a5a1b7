#include "match/Match.h"

#include "core/GameConfig.h"
#include "match/BiomeManager.h"
#include "match/GameObjectFactory.h"
#include "net/GameNetworkClient.h"
#include "net/GameNetworkServer.h"

namespace Skelder {

namespace {
Skelder::RedZoneHolder& NewRedZoneHolder(World& world) {
  if (GameCore::Of(world).IsRunning())
    throw std::logic_error("the last match has to end before the next one is made");
  return world.AddService<Skelder::RedZoneHolder>();
}

// Load the arena a little in each frame if a player is watching the loading screen.
std::shared_ptr<const TemplateLibrary::SceneLoading> LoadArena(World& world, const std::string& name) {
  auto& templates = world.Service<TemplateLibrary>();
  if (world.IsClient) return templates.LoadScene(name);
  auto loading = std::make_shared<TemplateLibrary::SceneLoading>();
  loading->Done = true;
  try {
    loading->Loaded = &templates.LoadSceneNow(name);
  } catch (const ContentError& error) {
    loading->Error = error.what();
  }
  return loading;
}
}  // namespace

MatchKind MatchKind::Of(MatchType type, bool simulateBots) {
  using enum GameNetworkPrefabType;
  constexpr std::string_view arena = "Arena3Scene";
  switch (type) {
    case MatchType::Server:
      return {arena, MatchNetworkReferee, {}};
    case MatchType::MultiplayerSolo:
    case MatchType::MultiplayerTeam:
      return {arena, {}, {}};
    case MatchType::TutorialOnboarding:
      return {"OnboardingScene", MatchNetworkReferee, GameMode::Onboarding};
    default:
      return {arena, simulateBots ? MatchNetworkReferee : MatchNetworkRefereeLocal, GameMode::Train};
  }
}

Match::Match(World& world, const Setup& setup)
    : RefereeHolder(std::make_shared<MatchRefereeHolder>(setup.Type)),
      RedZoneHolder(NewRedZoneHolder(world)),
      _world(world),
      _kind(MatchKind::Of(setup.Type, setup.SimulateBots)),
      _home(world.ActiveScene()) {
  GameCore& core = GameCore::Of(world);
  if (_kind.Rules) setup.Config->SetGameModeRuleSet(*_kind.Rules);
  RefereeHolder->OnEndMatch = [this] { _isOver = true; };
  RefereeHolder->ChestPoints = setup.ChestPoints;
  RefereeHolder->IsFirstTutorialMatch = setup.IsFirstTutorialMatch;
  core.Setup({.GameConfig = setup.Config,
              .GameObjectFactory = std::make_shared<GameObjectFactory>(
                  world, *setup.Config, setup.Type == MatchType::TutorialMatch),
              .GameplayAttributesFactory = std::make_shared<GameplayAttributesFactory>(setup.Items),
              .RefereeHolder = RefereeHolder,
              .Client = setup.Client,
              .Server = setup.Server,
              .CheatsEnabled = setup.CheatsEnabled});
  // The arena's objects join the match when they start.
  _arena = LoadArena(world, std::string(_kind.Arena));
  _begin = world.StartRoutine(Begin());
}

Match::~Match() {
  End();
}

Routine Match::Begin() {
  do co_await NextFrame();
  while (!_arena->Done);
  if (!_arena->Error.empty()) co_return;
  _world.SetActiveScene(*_arena->Loaded);
  const MatchSetup& match = GameCore::Of(_world).Match;
  GameCore::Of(_world).BiomeManager->LoadBiome();
  // Must happen before the server spawns anything: a client in the same process adds components to each
  // spawned object.
  OnArenaReady();
  if (match.Server) {
    _spawnerServer = std::make_unique<MatchSpawnerServer>(_world, *match.GameObjectFactory, *RefereeHolder);
    _spawnerServer->SpawnInitialObjects(*_kind.Referee);
    if (IsOnboardingMatch(RefereeHolder->MatchType())) RedZoneHolder.DisableRedZone();
  }
  _isOpen = true;
  if (match.Client) match.Client->Start();
}

void Match::End() {
  if (std::exchange(_hasEnded, true)) return;
  _begin.Stop();
  GameCore& core = GameCore::Of(_world);
  auto client = core.Match.Client;
  auto server = core.Match.Server;
  core.ShutDown();
  // Close the connections before destroying the objects. Otherwise the clients would see all players vanish.
  if (client) client->Stop();
  if (server) server->StopServer();
  // Unload the arena even if it is still loading.
  if (Scene* arena = _world.FindScene(_kind.Arena)) _world.Unload(*arena);
  _world.SetActiveScene(_home);
  _world.RemoveService<Skelder::RedZoneHolder>();
}

}  // namespace Skelder
