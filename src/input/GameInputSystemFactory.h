#pragma once

#include <memory>

#include "input/GameInputSystem.h"

namespace Skelder {

class GameInput;

// Finds what carries out an input of a player.
namespace GameInputSystemFactory {

// An input for which there is nothing, perhaps because the player doesn't carry what it takes, gets a system
// that refuses it.
std::unique_ptr<GameInputSystem> CreateSystem(SceneObject& player, const GameInput& input,
                                              InputPhases phases);

}  // namespace GameInputSystemFactory

}  // namespace Skelder
