#pragma once

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "support/TestMatch.h"

namespace Skelder {

// The thumb of a test's player: a move on every step, as the game's joystick makes them.
class Steering final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  Vec2 Direction;

protected:
  void FixedUpdateLoop() override {
    if (Direction != Vec2{}) Get<GameInputController>()->AddInputInBuffer(MoveGameInput(Direction, Tick()));
  }
};

// Adds the components that every player has in the game.
void AddPlayerParts(SceneObject& player);
// A match whose players have it, and are shown to each other.
struct PlayersMatch : TestMatch {
  explicit PlayersMatch(Kind kind = Kind::OnServer, double delaySeconds = 0);
};

}  // namespace Skelder
