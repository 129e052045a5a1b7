#pragma once

#include <string>

namespace Skelder {

class Client;

// A walk in the meadow, after the loading screen: the player's animal among the others, by keyboard (arrows
// or WASD) or with a finger that drags from where it touches. What the game shows until a match can be
// played.
void StartStroll(Client& client, const std::string& character);

}  // namespace Skelder
