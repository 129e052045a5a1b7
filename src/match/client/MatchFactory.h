#pragma once

#include <memory>
#include <string>

#include "match/client/ClientMatch.h"
#include "net/GameNetworkClient.h"
#include "net/MockClusterServer.h"

namespace Skelder {

// Creates the client's matches. To leave a match, destroy it; this must happen before the next one is
// created.
class MatchFactory {
public:
  MatchFactory(World& world, std::shared_ptr<GameConfig> config, IMatchView* view = nullptr)
      : _world(world), _config(std::move(config)), _view(view) {}

  // The effects of loadout items. Empty if players have none.
  ItemEffects Items;
  // Receives the events of the match, such as a weapon that the player picks up. May be null.
  IAnalytics* Analytics = nullptr;

  // A match on a server. `type` says how many players a team has.
  std::unique_ptr<ClientMatch> CreateMultiplayerMatch(MatchType type,
                                                      std::shared_ptr<GameNetworkClientRemote> client);

  struct LocalMatch {
    MatchType Type = MatchType::LocalSolo;
    LocalPlayer Player;
    bool SimulateBots = true;  // false plays only the player's surroundings
    bool IsFirstTutorialMatch = false;
  };
  // A match inside this process: training, the tutorial's matches, the lesson.
  std::unique_ptr<ClientMatch> CreateLocalMatch(const LocalMatch& match);

private:
  World& _world;
  std::shared_ptr<GameConfig> _config;
  IMatchView* _view;
};

}  // namespace Skelder
