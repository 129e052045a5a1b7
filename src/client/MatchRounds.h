#pragma once

#include <memory>
#include <string>

#include "engine/Routine.h"
#include "match/client/MatchFactory.h"
#include "metagame/MatchmakingClient.h"
#include "presentation/MatchPresentation.h"
#include "screens/ViewControllerFactory.h"

namespace Skelder {

class Client;

// Lets a match be seen and heard, by a camera that follows its main player. Called from IMatchView::Show.
void ShowMatch(Client& client, ClientMatch& match, int32_t ownLevel);

// Leads into a match, and from its end into the next one: until there are menus, whatever opens one of them
// goes on to a match instead. It is played against bots inside this process, or with others on a server.
class MatchRounds final : public IMatchView {
public:
  struct Setup {
    std::string Character;  // in place of the selected one
    std::string Server;     // HOST:PORT
    std::string Search;     // a GameModeString; without it and a server, plays inside this process
  };
  // Begins with the match that the player is still in, if there is one.
  MatchRounds(Client& client, ViewControllerFactory& screens, Setup setup);
  ~MatchRounds() override;

  // None between two matches
  std::shared_ptr<ClientMatch> Current() const { return _match.lock(); }
  void Show(ClientMatch& match) override;

private:
  void PlayNext(MatchInfo known = {});
  Routine Play();
  // Match servers ask the backend whom a player plays.
  Routine ChooseCharacter();
  // Both end with what the network has said, or with all well.
  Routine FindMatch();
  Routine EnterMatch();
  std::shared_ptr<ClientMatch> CreateMatch();
  LocalPlayer DescribePlayer() const;

  Client& _client;
  ViewControllerFactory& _screens;
  const Setup _setup;
  const std::unique_ptr<MatchmakingClient> _matchmaking;
  MatchFactory _factory;
  MatchInfo _known;  // to enter before any other
  MatchmakingClient::NetworkClient _found;
  Connection _errors;
  std::string _error;
  std::shared_ptr<ClientMatch> _entered;  // until its screen has it
  std::weak_ptr<ClientMatch> _match;
  RoutineHandle _play;
};

}  // namespace Skelder
