#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <variant>

namespace Skelder {

// The values that a device keeps between runs, by key: whole and real numbers, and texts. The file is only
// its user's to read, since access tokens lie in it. A value of another kind than asked for reads as missing.
class Preferences {
public:
  // Without a file nothing outlives the object. Only a missing file means a new player: one that can't be
  // read is put aside, since it may hold the only copy of an account's token, and everything starts anew.
  explicit Preferences(std::string file = "");

  bool HasKey(const std::string& key) const { return _values.contains(key); }
  int32_t GetInt(const std::string& key, int32_t missing = 0) const;
  float GetFloat(const std::string& key, float missing = 0) const;
  std::string GetString(const std::string& key, const std::string& missing = "") const;

  // Kept in memory until Save.
  void SetInt(const std::string& key, int32_t value) { _values[key] = value; }
  void SetFloat(const std::string& key, float value) { _values[key] = value; }
  void SetString(const std::string& key, std::string value) { _values[key] = std::move(value); }
  void DeleteKey(const std::string& key) { _values.erase(key); }

  // Whoever ends the process meanwhile leaves the old file or the new one, never half of one.
  void Save();

  // Once, in words for the player: what was lost when the file was read, or won't last because it isn't
  // written.
  std::string TakeProblem() { return std::exchange(_problem, ""); }

private:
  void Load();
  void PutAside(const std::string& reason);

  std::string _file;
  std::string _problem;
  std::map<std::string, std::variant<int32_t, float, std::string>> _values;
};

}  // namespace Skelder
