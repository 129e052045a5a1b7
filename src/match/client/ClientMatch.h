#pragma once

#include "characters/MainPlayerHolder.h"
#include "match/Match.h"
#include "match/client/MatchSpawnerClient.h"

namespace Skelder {

class ClientMatch;

// Shows a match to the player: camera, screen, pictures and sounds. Tests, and clients without a picture,
// have none.
class IMatchView {
public:
  virtual ~IMatchView() = default;
  // Called when the arena is loaded and before any object of the match arrives. Sets up the camera and the
  // screen, and how each kind of object is shown (`match.Spawner.PlayerPresentation`).
  virtual void Show(ClientMatch& match) = 0;
};

// The client's side of a match, on a server or inside this process.
class ClientMatch final : public Match {
public:
  ClientMatch(World& world, const Setup& setup, IMatchView* view = nullptr, IAnalytics* analytics = nullptr)
      : Match(world, setup), MainPlayer(world, analytics), Spawner(world, MainPlayer), _view(view) {}
  ~ClientMatch() override { End(); }

  // The player that the client shows. Empty until the match has let the player in.
  MainPlayerHolder MainPlayer;
  MatchSpawnerClient Spawner;

protected:
  void OnArenaReady() override;

private:
  IMatchView* _view;
};

}  // namespace Skelder
