#pragma once

#include <string>

#include "engine/Preferences.h"
#include "services/DateTime.h"

namespace Skelder {

class World;

// A module's own keys among what the device keeps: counters, sums and dates, each under the prefix and "_".
// Whoever changes them says when they are saved.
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

  // To the whole second.
  void SetDate(const std::string& key, DateTime date);
  // From that date until now; nothing without a date. Throws std::runtime_error for a text that is none.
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
