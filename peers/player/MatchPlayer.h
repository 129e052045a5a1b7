#pragma once

#include <memory>
#include <string>

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "match/client/MatchFactory.h"

namespace Skelder {

// The player's side of a match on a server, set up as in the game but without a picture.
class MatchPlayer {
  // The members below are created from these.
  std::shared_ptr<IContent> _content = AssetBundleLibrary::OpenLocalBundle();
  AssetBundleWrapper _bundle{_content};
  std::shared_ptr<GameConfig> _config = std::make_shared<GameConfig>(_bundle);
  ComponentRegistry _components;

public:
  // Logs in to the backend, and creates a new player if there is no access token. Waits for the answer.
  // Throws std::runtime_error if there is none.
  static PlayerCredentials LogIn(const std::string& backend, int port, const std::string& accessToken = "");

  // Connects to the match server.
  MatchPlayer(const std::string& host, uint16_t port, const PlayerCredentials& credentials,
              const std::string& matchId = "match");

  void Step();
  size_t PlayersInSight();
  // Describes the state as text. Returns "" until the match has a referee.
  std::string Describe();

  std::string Error;  // the last error of the network
  World TheWorld;

private:
  std::unique_ptr<ClientMatch> Join(const std::string& host, uint16_t port,
                                    const PlayerCredentials& credentials, const std::string& matchId);
  std::unique_ptr<ClientMatch> _match;

public:
  ClientMatch& Match = *_match;
  MainPlayerHolder& MainPlayer = Match.MainPlayer;
  const std::shared_ptr<MatchRefereeHolder> Referee = Match.RefereeHolder;
};

}  // namespace Skelder
