#pragma once

#include <memory>
#include <string>

#include "engine/Routine.h"

namespace Skelder {

class Client;
class LocalMatch;

// A walk through the arena, after the loading screen: the player's animal among others, in a match inside
// this process. What the game shows until a whole match can be played.
class Stroll {
public:
  Stroll(Client& client, std::string character);
  ~Stroll();

private:
  Routine Begin();

  Client& _client;
  std::string _character;
  std::unique_ptr<LocalMatch> _match;
};

}  // namespace Skelder
