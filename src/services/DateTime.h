#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Points in time (UTC) and durations, exact to a ten-millionth of a second, and the texts in which they are
// stored.
namespace Skelder {

using TimeSpan = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
using DateTime = std::chrono::time_point<std::chrono::system_clock, TimeSpan>;

// Seconds and milliseconds since 1970. The rest is cut off.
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

// "-1.02:03:04.5000000": the sign, the days and the fraction are left out if they are zero.
std::string ToText(TimeSpan span);
std::optional<TimeSpan> ParseTimeSpan(std::string_view text);

}  // namespace Skelder
