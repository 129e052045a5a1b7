#pragma once

#include <memory>

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "match/Match.h"

namespace Skelder {

// A whole match that only bots play, in a world of its own and as fast as the processor allows. The same
// setup always gives the same match.
class BotsMatch {
public:
  struct Setup {
    GameMode Mode = GameMode::Solo;
    uint64_t Seed = 1;
    // The trophies of the players for whom the match would be made; they decide which animals the bots play,
    // and how well
    int32_t Trophies = 0;
  };
  // Creates the match and opens its lobby. Throws ContentError.
  BotsMatch(const std::shared_ptr<IContent>& content, const Setup& setup);
  ~BotsMatch();

  void Step();
  MatchReferee& Referee() const { return *_match->Referee(); }
  World& GetWorld() { return _world; }

private:
  // not the machine's clock, which would slow the match down to real time
  ManualTimeSource _time;
  World _world;
  ComponentRegistry _components;
  AssetBundleWrapper _bundle;
  std::shared_ptr<GameConfig> _config;
  std::unique_ptr<Match> _match;
};

}  // namespace Skelder
