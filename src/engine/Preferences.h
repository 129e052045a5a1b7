#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace Skelder {

// Values that the device keeps between runs of the game: whole numbers, real numbers and texts, by key. Only
// the user can read the file, because it contains access tokens. A value of another type than the requested
// one counts as missing.
class Preferences {
public:
  // Without a file, the values exist only as long as this object. A missing file means a new player. A file
  // that can't be read is renamed and kept, because it may contain the only copy of an account's token.
  explicit Preferences(std::string file = "");

  bool HasKey(const std::string& key) const { return _values.contains(key); }
  int32_t GetInt(const std::string& key, int32_t missing = 0) const;
  float GetFloat(const std::string& key, float missing = 0) const;
  std::string GetString(const std::string& key, const std::string& missing = "") const;

  // Only in memory until Save is called.
  void SetInt(const std::string& key, int32_t value) { _values[key] = value; }
  void SetFloat(const std::string& key, float value) { _values[key] = value; }
  void SetString(const std::string& key, std::string value) { _values[key] = std::move(value); }
  void DeleteKey(const std::string& key) { _values.erase(key); }
  void DeleteKeysStartingWith(std::string_view beginning) {
    std::erase_if(_values, [&](const auto& value) { return value.first.starts_with(beginning); });
  }

  // If the process ends meanwhile, the file contains either the old or the new values.
  void Save();
  // Whether the next run of the game will find the present value.
  bool IsStored(const std::string& key) const;

  enum class Loss { Unreadable, NotSaved };
  struct Problem {
    Loss Kind;
    std::string File;  // where the unreadable values are kept
  };
  // Returns what the player should know: values were lost when the file was read, or can't be written.
  // Returns nothing the next time.
  std::optional<Problem> TakeProblem() { return std::exchange(_problem, std::nullopt); }

private:
  void Load();
  void PutAside(const std::string& reason);

  std::string _file;
  std::optional<Problem> _problem;
  using Values = std::map<std::string, std::variant<int32_t, float, std::string>>;
  Values _values, _stored;  // _stored is in the file
};

}  // namespace Skelder
