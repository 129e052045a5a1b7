#pragma once

#include <memory>
#include <string>

#include "match/client/ClientMatch.h"
#include "net/GameNetworkClient.h"
#include "net/MockClusterServer.h"

namespace Skelder {

// Begins the matches of a client; to drop one is to leave it. The last one has to be gone before the next
// begins.
class MatchFactory {
public:
  MatchFactory(World& world, std::shared_ptr<GameConfig> config, IMatchView* view = nullptr)
      : _world(world), _config(std::move(config)), _view(view) {}

  // The effects of loadout items; none where nobody wears any.
  ItemEffects Items;
  // Hears what the player takes up and where it lands; none where nobody counts.
  IAnalytics* Analytics = nullptr;

  // On a server. `type` says for how many players a team is.
  std::unique_ptr<ClientMatch> CreateMultiplayerMatch(MatchType type,
                                                      std::shared_ptr<GameNetworkClientRemote> client);

  struct LocalMatch {
    MatchType Type = MatchType::LocalSolo;
    LocalPlayer Player;
    bool SimulateBots = true;  // or only the player's surroundings
    bool IsFirstTutorialMatch = false;
  };
  // Inside this process: practice, the tutorial's matches, the onboarding.
  std::unique_ptr<ClientMatch> CreateLocalMatch(const LocalMatch& match);

private:
  World& _world;
  std::shared_ptr<GameConfig> _config;
  IMatchView* _view;
};

}  // namespace Skelder
