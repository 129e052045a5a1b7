#include "engine/DebugLog.h"

#include <atomic>
#include <cstdlib>

#include "engine/Log.h"

namespace Skelder {

namespace {
std::string Setting(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}
std::atomic<bool>& IsWanted() {
  static std::atomic<bool> isWanted = Setting("SKELDER_LOG") == "debug";
  return isWanted;
}
std::string& LoggedObject() {
  static std::string partOfName = Setting("SKELDER_LOG_OBJECT");
  return partOfName;
}
}  // namespace

void LogDebug(std::string_view text) {
  if (IsDebugLogged()) LogInfo(text);
}
bool IsDebugLogged() {
  return IsWanted();
}
void SetDebugLogged(bool isLogged) {
  IsWanted() = isLogged;
}

bool IsObjectLogged(std::string_view name) {
  const std::string& wanted = LoggedObject();
  return !wanted.empty() && name.find(wanted) != std::string_view::npos;
}
void SetLoggedObject(std::string partOfName) {
  LoggedObject() = std::move(partOfName);
}

}  // namespace Skelder
