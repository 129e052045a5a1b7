#pragma once

#include "characters/MainPlayerHolder.h"
#include "match/Match.h"
#include "match/client/MatchSpawnerClient.h"

namespace Skelder {

class ClientMatch;

// Shows a match to its player, with camera, screen, looks and sounds. Tests and players without a picture
// have none.
class IMatchView {
public:
  virtual ~IMatchView() = default;
  // The arena is there, and nothing of the match yet: says how each kind of object is shown
  // (`match.Spawner.PlayerPresentation`) and prepares camera and screen.
  virtual void Show(ClientMatch& match) = 0;
};

// A player's side of a match, on a server or inside this process.
class ClientMatch final : public Match {
public:
  ClientMatch(World& world, const Setup& setup, IMatchView* view = nullptr, IAnalytics* analytics = nullptr)
      : Match(world, setup), MainPlayer(world, analytics), Spawner(world, MainPlayer), _view(view) {}
  ~ClientMatch() override { End(); }

  // Whom this client shows the match for; nobody until the match has let the player in.
  MainPlayerHolder MainPlayer;
  MatchSpawnerClient Spawner;

protected:
  void OnArenaReady() override;

private:
  IMatchView* _view;
};

}  // namespace Skelder
