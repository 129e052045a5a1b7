#pragma once

#include "engine/Lifetime.h"
#include "engine/World.h"
#include "services/PlatformLibraries.h"
#include "services/ReminderList.h"

namespace Skelder {

// The library behind Notifications on a desktop. It lists all reminders in a file of the player, and has
// skelder-reminders show them, which goes on when the game has ended.
class DesktopReminders {
public:
  // The program lies beside the game's own.
  DesktopReminders(World& world, PlatformLibraries& libraries, const std::string& folder);
  ~DesktopReminders();

private:
  void Add(const std::string& title, const std::string& message, int64_t delayInSeconds);
  // Everything that is asked for in one frame is written at once.
  void WriteLater();
  void Write();

  World& _world;
  const std::string _folder;
  ReminderList _list;
  bool _isWritten = true;
  Lifetime _lifetime;
};

}  // namespace Skelder
