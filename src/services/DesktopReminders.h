#pragma once

#include "engine/Lifetime.h"
#include "engine/World.h"
#include "services/PlatformLibraries.h"
#include "services/ReminderList.h"

namespace Skelder {

// Replaces a phone's library behind Notifications. It writes all reminders into a file of the player. The
// program skelder-reminders shows them, also after the game has ended.
class DesktopReminders {
public:
  // The program skelder-reminders lies beside the game's own program.
  DesktopReminders(World& world, PlatformLibraries& libraries, const std::string& folder);
  ~DesktopReminders();

private:
  void Add(const std::string& title, const std::string& message, int64_t delayInSeconds);
  // Writes the file at the end of the frame, once for all changes of the frame.
  void WriteLater();
  void Write();

  World& _world;
  const std::string _folder;
  ReminderList _list;
  bool _isWritten = true;
  Lifetime _lifetime;
};

}  // namespace Skelder
