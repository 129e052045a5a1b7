#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace Skelder {

enum class LogLevel { Info, Warning, Error };

// Writes one line to the standard error output. Never log a token, key or password.
void LogInfo(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);

namespace LogUtils {
void LogException(const std::exception& exception);
// Must be called inside a catch block. Logs the present exception.
void LogCurrentException();
}  // namespace LogUtils

// Calls a function. If it throws, the exception is logged and goes no further.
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

// While this object exists, log lines of this thread are also passed to `sink`. Tests read them, and the
// debug console shows them.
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
