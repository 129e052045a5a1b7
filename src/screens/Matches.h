#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/Routine.h"
#include "match/client/MatchFactory.h"
#include "metagame/MetagameClientFactory.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

// Adds pictures and sounds to a match, and a camera that follows its main player. Called from
// IMatchView::Show.
void ShowMatch(TemplateLibrary& templates, ClientMatch& match, int32_t ownLevel);

// Starts the player's matches, one at a time. A match ends when the last reference to it is gone: first that
// of the screen that has started it, and then that of the Gameplay screen, which receives it in
// `Open(Gameplay, match)`.
//
// Create Gameplay as soon as `match->Loading()` is done, because it must hear which trophies are at stake
// before the match starts. It can be shown when the match is running and `match->MainPlayer.IsStarted` is
// true.
class Matches final : private IMatchView {
public:
  using MatchOwner = std::shared_ptr<ClientMatch>;

  Matches(SceneWireframe& wireframe, TemplateLibrary& templates, const MetagameClientFactory& clients,
          std::shared_ptr<GameConfig> config, IAnalytics* analytics = nullptr);
  ~Matches() override;

  // Joins a match on a server, over a connection from the MatchmakingClient. It doesn't matter whether the
  // player has searched for the match, its team has found it, or it was still running. The arena starts to
  // load.
  MatchOwner Enter(MatchType type, std::shared_ptr<GameNetworkClientRemote> client);

  // A match inside this process: LocalSolo for training, LocalTryChar, TutorialMatch, TutorialOnboarding.
  struct LocalMatch {
    MatchType Type = MatchType::LocalSolo;
    std::string Character;         // replaces the selected character
    std::optional<int32_t> Level;  // the character's level, starting at 0; by default, the player's own
    bool SimulateBots = false;     // also simulates bots that are far from the player
    std::function<void()> ArenaLoaded = {};  // called before the match begins
  };
  // The loading screen is visible until the match can be shown. `show` then receives the match and opens its
  // screen.
  void BeginLocal(const LocalMatch& match, std::function<void(MatchOwner)> show);
  // Ends a local match that can't be shown yet. Must be called before another screen opens, because that
  // screen's view would belong to the scene of the arena.
  void CancelLocal();

  // Null between two matches.
  MatchOwner Current() const { return _current.lock(); }

private:
  void Show(ClientMatch& match) override;
  Routine WaitForLocal(std::function<void()> arenaLoaded, std::function<void(MatchOwner)> show);
  LocalPlayer DescribePlayer(const LocalMatch& match) const;

  World& _world;
  SceneWireframe& _wireframe;
  TemplateLibrary& _templates;
  const MetagameClientFactory& _clients;
  MatchFactory _factory;
  int32_t _ownLevel = 0;  // level of the character in the present match, starting at 1
  MatchOwner _loading;    // a local match that has no screen yet
  std::weak_ptr<ClientMatch> _current;
  RoutineHandle _wait;
};

}  // namespace Skelder
