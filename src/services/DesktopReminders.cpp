#include "services/DesktopReminders.h"

#include <cstring>
#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/Json.h"
#include "engine/StartProgram.h"
#include "engine/WholeFile.h"
#include "services/Notifications.h"

namespace Skelder {

namespace {
constexpr const char* Program = "skelder-reminders";
}

DesktopReminders::DesktopReminders(World& world, PlatformLibraries& libraries, const std::string& folder)
    : _world(world), _folder(folder) {
  using Text = const std::string&;
  const auto add = [&](const char* method, auto call) {
    libraries.Add(Vorn::Notifications::AndroidNotifications, method, std::move(call));
  };
  add("Init", [](CurrentActivity, Text, Text, bool) {});
  add("EnablePush", [](Text) {});  // Desktops get no push messages.
  add("Clear", [this] {
    _list = {};
    WriteLater();
  });
  add("DisplayLater", [this](Text, Text title, Text message, int64_t delay) { Add(title, message, delay); });
  // Desktops show reminders without pictures and colours.
  for (const char* withPicture : {"DisplayLaterWithUrlPicture", "DisplayLaterWithLocalPicture"})
    add(withPicture, [this](Text, Text title, Text message, int64_t delay, Text, Text, Text) {
      Add(title, message, delay);
    });
  add("DisplayLaterWithCustomNotification", [this](Text json) {
    const auto custom = LoadJson<Vorn::AndroidCustomNotification>(json, "a reminder");
    Add(custom.title, custom.description, custom.delayInSeconds);
  });
}

DesktopReminders::~DesktopReminders() {
  if (!_isWritten) Write();
}

void DesktopReminders::Add(const std::string& title, const std::string& message, int64_t delayInSeconds) {
  _list.Reminders.push_back({_world.Time.UtcMilliseconds() / 1000 + delayInSeconds, title, message});
  WriteLater();
}

void DesktopReminders::WriteLater() {
  if (std::exchange(_isWritten, false)) _world.After(0, _lifetime.Bind([this] { Write(); }));
}

void DesktopReminders::Write() {
  _isWritten = true;
  const std::string file = _folder + "/reminders.json";
  // The program that shows the reminders of this file ends when the file is gone or replaced.
  if (std::error_code problem; _list.Reminders.empty()) return void(std::filesystem::remove(file, problem));
  auto reminders = nlohmann::json::array();
  for (const auto& reminder : _list.Reminders)
    reminders.push_back({{"Time", reminder.Time}, {"Title", reminder.Title}, {"Message", reminder.Message}});
  const nlohmann::json list{{"Reminders", reminders}};
  Guarded([&] {
    std::filesystem::create_directories(_folder);
    WriteWholeFile(file, list.dump(2, ' ', false, nlohmann::json::error_handler_t::replace),
                   FileReaders::OnlyItsUser);
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename(Program);
    if (!StartProgram({program, file}, _folder + "/reminders.log"))
      LogWarning("No reminders will be shown: " + program.string() + ": " + std::strerror(errno));
  });
}

}  // namespace Skelder
