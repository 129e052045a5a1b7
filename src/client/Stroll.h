#pragma once

#include <memory>

#include "engine/Routine.h"
#include "engine/Template.h"
#include "net/MockClusterServer.h"

namespace Skelder {

class Client;
class LocalMatch;

// A walk through the arena, after the loading screen: the player's animal among others, in a match inside
// this process. What the game shows until a whole match can be played.
class Stroll {
public:
  Stroll(Client& client, LocalPlayer player);
  ~Stroll();

private:
  Routine Begin();

  Client& _client;
  LocalPlayer _player;
  std::shared_ptr<const TemplateLibrary::SceneLoading> _arena;
  std::unique_ptr<LocalMatch> _match;
  RoutineHandle _begin;
};

}  // namespace Skelder
