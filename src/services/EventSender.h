#pragma once

#include "engine/Lifetime.h"
#include "engine/Routine.h"
#include "services/EventFile.h"

namespace Skelder {

class World;

// Sends the waiting events to the game's services every few seconds while the game runs. Events that the
// server hasn't confirmed are sent again; the server counts each event once.
//
// Needs the world's SecureNetworking and GDPRHelper: nothing leaves the device before the player has
// consented.
class EventSender {
public:
  EventSender(World& game, EventFile& events);
  ~EventSender() { _sending.Stop(); }

private:
  static constexpr double SecondsBetween = 5, SecondsAfterFailure = 30;

  Routine SendRegularly();
  void Send();

  World& _game;
  EventFile& _events;
  bool _isAnswered = true;
  double _pause = SecondsBetween;  // the seconds until the next attempt
  RoutineHandle _sending;
  Lifetime _lifetime;
};

}  // namespace Skelder
