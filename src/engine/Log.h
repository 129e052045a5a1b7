#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace Skelder {

enum class LogLevel { Info, Warning, Error };

// The process's log: one line a call on standard error. Never pass a token, key or password.
void LogInfo(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);

namespace LogUtils {
void LogException(const std::exception& exception);
// For the catch-all after it; call inside a catch block.
void LogCurrentException();
}  // namespace LogUtils

// Runs `call`; what it throws is logged and does not leave.
template <class F>
bool Guarded(F&& call) {
  try {
    call();
    return true;
  } catch (...) {
    LogUtils::LogCurrentException();
    return false;
  }
}

// While it lives, this thread's log lines go to `sink` as well: tests read them, the debug console shows
// them.
class LogCapture {
public:
  using Sink = std::function<void(LogLevel, std::string_view)>;
  explicit LogCapture(Sink sink);
  ~LogCapture();
  LogCapture(const LogCapture&) = delete;

private:
  Sink _sink;
  LogCapture* _outer;
  friend void WriteLog(LogLevel, std::string_view);
};

}  // namespace Skelder
