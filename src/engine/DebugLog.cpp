#include "engine/DebugLog.h"

#include <atomic>
#include <cstdlib>

#include "engine/Log.h"

namespace Skelder {

namespace {
std::atomic<bool>& IsWanted() {
  static std::atomic<bool> isWanted = [] {
    const char* level = std::getenv("SKELDER_LOG");
    return level && std::string_view(level) == "debug";
  }();
  return isWanted;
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

}  // namespace Skelder
