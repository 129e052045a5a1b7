#pragma once

#include <string>
#include <vector>

#include "engine/Fields.h"

namespace Skelder {

// The file in which the game tells skelder-reminders what to show, and when.
struct ReminderList {
  struct Reminder {
    int64_t Time = 0;  // seconds since 1970 by the device's clock
    std::string Title, Message;
    static constexpr auto Fields = FieldList(Field("Time", &Reminder::Time), Field("Title", &Reminder::Title),
                                             Field("Message", &Reminder::Message));
  };
  std::vector<Reminder> Reminders;
  static constexpr auto Fields = FieldList(Field("Reminders", &ReminderList::Reminders));
};

}  // namespace Skelder
