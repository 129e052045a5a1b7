#include "services/DateTime.h"

#include <cinttypes>
#include <cstdio>
#include <cstdlib>

namespace Skelder {

namespace {

constexpr int64_t TicksPerSecond = TimeSpan::period::den;

// Reads the fraction of a second: ".5" is half a second. Returns nothing if the text is not a fraction.
std::optional<int64_t> ParseFraction(std::string_view text) {
  if (text.empty()) return 0;
  if (text[0] != '.' || text.size() < 2 || text.size() > 8) return std::nullopt;
  int64_t ticks = 0, digit = TicksPerSecond;
  for (char letter : text.substr(1)) {
    if (letter < '0' || letter > '9') return std::nullopt;
    ticks += (digit /= 10) * (letter - '0');
  }
  return ticks;
}

}  // namespace

std::string ToText(DateTime time) {
  using namespace std::chrono;
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const auto inDay = time - day;
  const int64_t second = duration_cast<seconds>(inDay).count();
  char text[64];
  std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%07dZ", int{date.year()},
                unsigned{date.month()}, unsigned{date.day()}, static_cast<int>(second / 3600),
                static_cast<int>(second / 60 % 60), static_cast<int>(second % 60),
                static_cast<int>(inDay.count() % TicksPerSecond));
  return text;
}

std::optional<DateTime> ParseDateTime(std::string_view text) {
  using namespace std::chrono;
  if (!text.ends_with('Z')) return std::nullopt;
  const std::string whole(text.substr(0, text.size() - 1));
  int year = 0, hour = 0, minute = 0, second = 0, read = 0;
  unsigned month = 0, day = 0;
  if (std::sscanf(whole.c_str(), "%4d-%2u-%2uT%2d:%2d:%2d%n", &year, &month, &day, &hour, &minute, &second,
                  &read) != 6)
    return std::nullopt;
  const year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  const auto fraction = ParseFraction(std::string_view(whole).substr(static_cast<size_t>(read)));
  if (!date.ok() || !fraction || hour > 23 || minute > 59 || second > 59) return std::nullopt;
  return DateTime(sys_days(date)) + hours(hour) + minutes(minute) + seconds(second) + TimeSpan(*fraction);
}

std::string ToText(TimeSpan span) {
  const int64_t ticks = std::llabs(span.count());
  const int64_t second = ticks / TicksPerSecond;
  char text[64];
  std::string whole = span.count() < 0 ? "-" : "";
  if (second >= 86400) whole += std::to_string(second / 86400) + ".";
  std::snprintf(text, sizeof text, "%02d:%02d:%02d", static_cast<int>(second / 3600 % 24),
                static_cast<int>(second / 60 % 60), static_cast<int>(second % 60));
  whole += text;
  if (ticks % TicksPerSecond == 0) return whole;
  std::snprintf(text, sizeof text, ".%07d", static_cast<int>(ticks % TicksPerSecond));
  return whole + text;
}

std::optional<TimeSpan> ParseTimeSpan(std::string_view text) {
  const bool negative = text.starts_with('-');
  const std::string whole(text.substr(negative ? 1 : 0));
  int64_t days = 0;
  int hours = 0, minutes = 0, seconds = 0, read = 0;
  if (std::sscanf(whole.c_str(), "%" SCNd64 ".%2d:%2d:%2d%n", &days, &hours, &minutes, &seconds, &read) !=
      4) {
    days = 0;
    if (std::sscanf(whole.c_str(), "%2d:%2d:%2d%n", &hours, &minutes, &seconds, &read) != 3)
      return std::nullopt;
  }
  const auto fraction = ParseFraction(std::string_view(whole).substr(static_cast<size_t>(read)));
  if (!fraction || days < 0 || days > 10'000'000 || hours < 0 || hours > 23 || minutes < 0 || minutes > 59 ||
      seconds < 0 || seconds > 59)
    return std::nullopt;
  const int64_t ticks = (((days * 24 + hours) * 60 + minutes) * 60 + seconds) * TicksPerSecond + *fraction;
  return TimeSpan(negative ? -ticks : ticks);
}

}  // namespace Skelder
