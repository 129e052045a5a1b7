#pragma once

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "support/TestMatch.h"

namespace Skelder {

// Moves a player in a test on every step, like the stick on the screen.
class Steering final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  Vec2 Direction;

protected:
  void FixedUpdateLoop() override {
    if (Direction != Vec2{}) Get<GameInputController>()->AddInputInBuffer(MoveGameInput(Direction, Tick()));
  }
};

// Adds the components that all players have in the game.
void AddPlayerParts(SceneObject& player);
// A match with complete players who see each other.
struct PlayersMatch : TestMatch {
  explicit PlayersMatch(Kind kind = Kind::OnServer, double delaySeconds = 0);
};

}  // namespace Skelder
