#pragma once

#include <string>

#include "engine/Preferences.h"
#include "services/DateTime.h"

namespace Skelder {

class World;

// The values that a module stores on the device: counters, sums and dates. Each key starts with the prefix
// and "_". The module decides when changes are saved.
//
// Needs the world's Preferences, and AppDateTime for dates.
class PersistentDictionary {
public:
  PersistentDictionary(World& world, const std::string& keyPrefix);

  bool HasKey(const std::string& key) const { return _preferences.HasKey(_prefix + key); }
  int32_t GetInt(const std::string& key, int32_t missing = 0) const;
  float GetFloat(const std::string& key, float missing = 0) const;
  void SetInt(const std::string& key, int32_t value) { _preferences.SetInt(_prefix + key, value); }
  void SetFloat(const std::string& key, float value) { _preferences.SetFloat(_prefix + key, value); }

  // Stored without the fraction of the second.
  void SetDate(const std::string& key, DateTime date);
  // The time since the stored date, or zero if there is none. Throws std::runtime_error if the stored text
  // isn't a date.
  TimeSpan GetDateDiff(const std::string& key) const;

  // A missing value counts as 0.
  void IncrementCounter(const std::string& key) { IncrementIntValue(key, 1); }
  void IncrementIntValue(const std::string& key, int32_t value);
  void IncrementFloatValue(const std::string& key, float value) { SetFloat(key, GetFloat(key) + value); }

private:
  World& _world;
  Preferences& _preferences;
  const std::string _prefix;
};

}  // namespace Skelder
