#pragma once

#include <memory>
#include <string>

#include "engine/HostAndPort.h"
#include "engine/Routine.h"
#include "hud/GameplayViewController.h"
#include "match/client/MatchFactory.h"
#include "metagame/MetagameClientFactory.h"
#include "presentation/MatchPresentation.h"

namespace Skelder {

class Client;

// Lets a match be seen and heard, by a camera that follows its main player. Called from IMatchView::Show.
void ShowMatch(Client& client, ClientMatch& match, int32_t ownLevel);

// One match after another, from the loading screen on, until there are menus in between: against bots inside
// this process, or on a server.
class MatchRounds final : public IMatchView {
public:
  struct Setup {
    LocalPlayer Player;
    std::string AccessToken;
    std::string Server;  // HOST:PORT
    std::string Search;  // a GameModeString; without it and a server, plays inside this process
    const MetagameClientFactory* Clients = nullptr;  // to play with others
  };
  MatchRounds(Client& client, Setup setup);
  ~MatchRounds() override;

  ClientMatch* Current() const { return _match.get(); }
  void Show(ClientMatch& match) override;

private:
  Routine Play();
  // Match servers ask the backend whom a player plays.
  Routine ChooseCharacter();
  Routine PlayMatch();
  // The match in which the player still is, or the one that the backend finds.
  Routine FindMatch();
  std::unique_ptr<ClientMatch> CreateMatch();

  Client& _client;
  const Setup _setup;
  const std::unique_ptr<MatchmakingClient> _matchmaking;
  MatchInfo _toRejoin;
  MatchmakingClient::NetworkClient _found;
  std::shared_ptr<GameConfig> _config;
  MatchFactory _factory;
  std::unique_ptr<ClientMatch> _match;
  std::shared_ptr<GameplayViewController> _screen;  // of the match above
  std::string _error;                               // what the network has said last
  RoutineHandle _play;
};

}  // namespace Skelder
