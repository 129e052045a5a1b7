#include "services/PersistentDictionary.h"

#include <cstdio>
#include <stdexcept>

#include "engine/Numbers.h"
#include "services/AppDateTime.h"

namespace Skelder {

PersistentDictionary::PersistentDictionary(World& world, const std::string& keyPrefix)
    : _world(world), _preferences(world.Service<Preferences>()), _prefix(keyPrefix + "_") {}

int32_t PersistentDictionary::GetInt(const std::string& key, int32_t missing) const {
  return _preferences.GetInt(_prefix + key, missing);
}
float PersistentDictionary::GetFloat(const std::string& key, float missing) const {
  return _preferences.GetFloat(_prefix + key, missing);
}

void PersistentDictionary::IncrementIntValue(const std::string& key, int32_t value) {
  SetInt(key, ClampTo<int32_t>(int64_t{GetInt(key)} + value));
}

// "05/31/2024 13:45:00": existing players have their dates stored in this form.
void PersistentDictionary::SetDate(const std::string& key, DateTime date) {
  using namespace std::chrono;
  const auto day = floor<days>(date);
  const year_month_day calendar(day);
  const hh_mm_ss time(floor<seconds>(date - day));
  char text[64];
  std::snprintf(text, sizeof text, "%02u/%02u/%04d %02d:%02d:%02d", unsigned{calendar.month()},
                unsigned{calendar.day()}, int{calendar.year()}, static_cast<int>(time.hours().count()),
                static_cast<int>(time.minutes().count()), static_cast<int>(time.seconds().count()));
  _preferences.SetString(_prefix + key, text);
}

TimeSpan PersistentDictionary::GetDateDiff(const std::string& key) const {
  using namespace std::chrono;
  const std::string text = _preferences.GetString(_prefix + key);
  if (text.empty()) return {};
  unsigned month = 0, day = 0;
  int year = 0, hour = 0, minute = 0, second = 0;
  const bool read =
      std::sscanf(text.c_str(), "%2u/%2u/%4d %2d:%2d:%2d", &month, &day, &year, &hour, &minute, &second) == 6;
  const year_month_day calendar{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  if (!read || !calendar.ok())
    throw std::runtime_error("The preference " + _prefix + key + " is \"" + text + "\": expected a date");
  return AppDateTime::UtcNow(_world) -
         (DateTime(sys_days(calendar)) + hours(hour) + minutes(minute) + seconds(second));
}

}  // namespace Skelder
