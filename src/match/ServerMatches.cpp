#include "match/ServerMatches.h"

#include "core/GameConfig.h"

namespace Skelder {

ServerMatches::ServerMatches(World& world, Setup setup) : _world(world), _setup(std::move(setup)) {
  _teamSize = _setup.Room->OnReceiveRoomTeamSize.Connect([this](uint32_t size) { SetTeamSize(size); });
  Begin();
}

void ServerMatches::Begin() {
  auto server = std::make_shared<GameNetworkServer>(_world, std::make_shared<MockMatchmakerClient>(),
                                                    _setup.Cluster, _setup.Room);
  server->SecretKey = _setup.SecretKey;
  if (!server->StartServer(_setup.Port, false)) throw std::runtime_error("the match can't be served");
  _match = std::make_unique<Match>(_world, Match::Setup{.Type = MatchType::Server,
                                                        .Config = _setup.Config,
                                                        .Server = std::move(server),
                                                        .CheatsEnabled = _setup.CheatsEnabled,
                                                        .ChestPoints = _setup.ChestPoints,
                                                        .Items = _setup.Items});
  _match->RefereeHolder->AddObserver(*_setup.Room);
  OnMatch();
}

void ServerMatches::SetTeamSize(uint32_t size) {
  _setup.Config->SetGameModeRuleSet(GameModeOfTeamSize(size));
  if (MatchReferee* referee = _match ? _match->Referee() : nullptr) referee->UpdateRuleSet();
}

void ServerMatches::Update() {
  constexpr double betweenMatches = 5;
  if (_match && !_match->Error().empty()) throw std::runtime_error(_match->Error());
  if (_match && _match->IsOver()) {
    _match.reset();
    _nextAt = _world.Time.GameSeconds + betweenMatches;
  } else if (!_match && _world.Time.GameSeconds >= _nextAt) {
    Begin();
  }
}

bool ServerMatches::IsRunningMatch() const {
  const MatchReferee* referee = _match ? _match->Referee() : nullptr;
  return referee && referee->State() != MatchState::PreLobby && !_match->IsOver();
}

}  // namespace Skelder
