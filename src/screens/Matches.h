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

// Lets a match be seen and heard, by a camera that follows its main player. Called from IMatchView::Show.
void ShowMatch(TemplateLibrary& templates, ClientMatch& match, int32_t ownLevel);

// Begins the player's matches, one at a time. A match ends when its last owner lets go of it: at first the
// screen that has begun it, then the Gameplay screen, which gets it in `Open(Gameplay, match)`.
//
// Gameplay can be made as soon as `match->Loading()` is done, and should be: the trophies at stake are told
// before the start. It can be shown when the match runs and `match->MainPlayer.IsStarted` holds.
class Matches final : private IMatchView {
public:
  using MatchOwner = std::shared_ptr<ClientMatch>;

  Matches(SceneWireframe& wireframe, TemplateLibrary& templates, const MetagameClientFactory& clients,
          std::shared_ptr<GameConfig> config, IAnalytics* analytics = nullptr);
  ~Matches() override;

  // On a server, over a connection from the MatchmakingClient: whether it was searched, found by the player's
  // team, or is still running from before. Its arena begins to load.
  MatchOwner Enter(MatchType type, std::shared_ptr<GameNetworkClientRemote> client);

  // Inside this process: LocalSolo for training, LocalTryChar, TutorialMatch, TutorialOnboarding.
  struct LocalMatch {
    MatchType Type = MatchType::LocalSolo;
    std::string Character;         // in place of the selected one
    std::optional<int32_t> Level;  // of the character, from 0; the player's own without one
    bool SimulateBots = false;     // also those far from the player
  };
  // The loading screen covers all until the match can be shown; then `show` gets it, and opens its screen.
  void BeginLocal(const LocalMatch& match, std::function<void(MatchOwner)> show);
  // Ends a local match that can't be shown yet. Call it before another screen opens: its view would belong to
  // the arena that is loading.
  void CancelLocal();

  // None between two matches.
  MatchOwner Current() const { return _current.lock(); }

private:
  void Show(ClientMatch& match) override;
  Routine WaitForLocal(std::function<void(MatchOwner)> show);
  LocalPlayer DescribePlayer(const LocalMatch& match) const;

  World& _world;
  SceneWireframe& _wireframe;
  TemplateLibrary& _templates;
  const MetagameClientFactory& _clients;
  MatchFactory _factory;
  int32_t _ownLevel = 0;  // of the character in the current match, from 1
  MatchOwner _loading;    // a local match without a screen yet
  std::weak_ptr<ClientMatch> _current;
  RoutineHandle _wait;
};

}  // namespace Skelder
