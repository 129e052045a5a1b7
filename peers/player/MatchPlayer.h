#pragma once

#include <memory>
#include <string>

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "match/client/MatchFactory.h"

namespace Skelder {

// A player's side of a match on a server, as the game sets it up, without a picture.
class MatchPlayer {
  // The rest is made from these.
  std::shared_ptr<IContent> _content = AssetBundleLibrary::OpenLocalBundle();
  AssetBundleWrapper _bundle{_content};
  std::shared_ptr<GameConfig> _config = std::make_shared<GameConfig>(_bundle);
  ComponentRegistry _components;

public:
  // Logs in at the backend; without an access token as a new player. Waits for the answer, and throws
  // std::runtime_error when there is none.
  static PlayerCredentials LogIn(const std::string& backend, int port, const std::string& accessToken = "");

  // Knocks at the match server.
  MatchPlayer(const std::string& host, uint16_t port, const PlayerCredentials& credentials,
              const std::string& matchId = "match");

  void Step();
  size_t PlayersInSight();
  // In words; empty until the match has a referee.
  std::string Describe();

  std::string Error;  // the last that the network reported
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
