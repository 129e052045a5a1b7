#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Points in time (UTC) and durations, to a ten-millionth of a second, with the forms in which they are
// stored.
namespace Skelder {

using TimeSpan = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
using DateTime = std::chrono::time_point<std::chrono::system_clock, TimeSpan>;

// Seconds and milliseconds since 1970, cut toward it.
constexpr DateTime FromEpoch(int64_t seconds) {
  return DateTime(std::chrono::seconds(seconds));
}
constexpr int64_t ToMillis(DateTime time) {
  return std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
}
constexpr int64_t ToEpoch(DateTime time) {
  return ToMillis(time) / 1000;
}

// "2024-05-01T13:45:00.1234567Z"
std::string ToText(DateTime time);
std::optional<DateTime> ParseDateTime(std::string_view text);

// "-1.02:03:04.5000000": sign, days and fraction only where there are any.
std::string ToText(TimeSpan span);
std::optional<TimeSpan> ParseTimeSpan(std::string_view text);

}  // namespace Skelder
