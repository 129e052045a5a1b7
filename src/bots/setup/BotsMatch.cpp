#include "bots/setup/BotsMatch.h"

#include "core/Layers.h"
#include "match/MatchComponents.h"
#include "net/GameNetworkServer.h"
#include "net/MockClusterServer.h"

namespace Skelder {

BotsMatch::BotsMatch(const std::shared_ptr<IContent>& content, const Setup& setup)
    : _world({.Layers = GameLayers(), .Seed = setup.Seed, .IsClient = false, .Time = &_time}),
      _bundle(content),
      _config(std::make_shared<GameConfig>(_bundle)) {
  RegisterMatchComponents(_components);
  AssetBundleLibrary::GetInstance(_world).LoadEssentials({});
  _world.AddService<TemplateLibrary>(_world, *content, _components);
  _config->SetGameModeRuleSet(setup.Mode);
  auto server = std::make_shared<GameNetworkServer>(_world, std::make_shared<MockMatchmakerClient>(),
                                                    std::make_shared<MockClusterServer>(LocalPlayer()),
                                                    std::make_shared<MockQuentaRoomRemote>());
  server->StartServer(0, true);
  _match = std::make_unique<Match>(
      _world, Match::Setup{.Type = MatchType::Server, .Config = _config, .Server = server});
  while (!_match->IsOpen()) {
    Step();
    if (!_match->Error().empty()) throw ContentError(_match->Error());
  }
  Referee().PlayersCollection().TrophiesWithoutPeople = setup.Trophies;
  Referee().OpenLobby();
  // A match of the type Server would end at once, because nobody is connected.
  Referee().SetMatchType(MatchType::None);
}

BotsMatch::~BotsMatch() = default;

void BotsMatch::Step() {
  _time.Seconds += Clock::FixedStepSeconds;
  _world.Advance(Clock::FixedStepSeconds);
}

}  // namespace Skelder
