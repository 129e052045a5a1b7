#include "services/PlatformLibraries.h"

#include <strings.h>

#include "engine/Log.h"

namespace Skelder {

bool ToFlag(const std::string& text) {
  constexpr const char* space = " \t\r\n";
  const size_t from = text.find_first_not_of(space);
  const std::string word =
      from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(space) + 1 - from);
  if (strcasecmp(word.c_str(), "true") == 0) return true;
  if (strcasecmp(word.c_str(), "false") == 0) return false;
  throw std::invalid_argument("Expected \"True\" or \"False\", found \"" + text + "\"");
}

PlatformValue PlatformLibraries::CallByName(const std::string& className, const std::string& method,
                                            const PlatformValues& arguments) const {
  const auto found = _methods.find(className);
  if (found == _methods.end()) return {};
  const auto called = found->second.find(method);
  if (called == found->second.end()) throw std::invalid_argument(className + " has no method " + method);
  return called->second(arguments);
}

Connection PlatformLibraries::Listen(const std::string& object, Receiver receiver) {
  return _receivers[object].Connect(std::move(receiver));
}

void PlatformLibraries::SendMessage(const std::string& object, const std::string& method,
                                    const std::string& text) const {
  const auto found = _receivers.find(object);
  if (found == _receivers.end() || !found->second.HasHandlers())
    return LogWarning("A platform's library sends \"" + method + "\" to \"" + object +
                      "\", which doesn't listen");
  found->second(method, text);
}

}  // namespace Skelder
