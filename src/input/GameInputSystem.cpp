/*
 * Holds the check that the player still exists and runs the enabled phases in a fixed order, logic
 * first, so that both notify phases follow the effect.
 */
#include "input/GameInputSystem.h"

namespace Skelder {

bool GameInputSystem::Validate(NetworkErrorType& error) {
  error = _player ? NetworkErrorType::None : NetworkErrorType::GameObjectNull;
  return _player ? true : Refuse("the player is gone");
}

void GameInputSystem::Execute() {
  if (Phases.Logic) ExecuteLogic();
  if (Phases.PreNotify) ExecutePreNotify();
  if (Phases.PosNotify) ExecutePosNotify();
}

}  // namespace Skelder
