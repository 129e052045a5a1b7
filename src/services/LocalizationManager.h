#pragma once

#include <cstdio>
#include <functional>
#include <future>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/Preferences.h"
#include "engine/Signal.h"
#include "engine/Template.h"

namespace Skelder {

namespace Vorn {
class RemoteAssetsClient;
struct LocalizationInfo;
struct DownloadInfo;
enum class LocalizationStatus : int32_t;
}  // namespace Vorn

struct LocalizationLanguage {
  std::string Id;           // "pt-BR"
  std::string DisplayName;  // the language's name in that language, or the id if there is none
};

// The texts of the screens by key, in the player's language or else in English. The tables lie in the content
// ("Localization/pt-BR.json"). Downloaded tables have precedence, unless an update of the game has brought
// newer texts.
class LocalizationManager final : public Object {
public:
  static constexpr const char* EnglishLangId = "en-US";
  static constexpr const char* KeyLocalizationSelectedLanguage = "Localization.SelectedLanguage";
  static constexpr const char* VersionKey = "vorn_i18n_version";

  using Table = std::map<std::string, std::string>;
  using Done = std::function<void()>;

  // `downloadFolder` is the folder for downloaded tables on the device. If it is empty, nothing is
  // downloaded.
  LocalizationManager(World& world, IContent& content, Preferences& preferences,
                      std::string downloadFolder = "");
  // Null, with a warning, if this world has no LocalizationManager.
  static LocalizationManager* Instance(World& world);

  void Initialize(const std::string& languageId);
  bool Initialized() const { return _english.has_value(); }
  const std::vector<LocalizationLanguage>& BuildTimeLanguages() const { return _buildTimeLanguages; }

  std::string SelectedLanguage() const;
  void SetSelectedLanguage(const std::string& languageId);

  // GetLocalizedString("char_level", 7) replaces {0} in the text with 7. Returns the key itself if no
  // language has it.
  template <class... Args>
  std::string GetLocalizedString(const std::string& key, const Args&... args) const {
    return Find(key, {ToText(args)...});
  }
  std::string Find(const std::string& key, const std::vector<std::string>& args) const;

  // Routines that resume on later frames. `done` may be empty.
  Routine LoadLanguageStrings(Done done = {});
  Routine SetPreferredLanguage(std::string languageId, Done done = {});
  void StartLoadLanguageStrings(Done done);
  void StartSetPreferredLanguage(std::string languageId, Done done);

  // Downloads a newer table of the selected language, if there is one, and uses it at once. `client` has to
  // live as long as the routine. `done` is always called.
  using Downloaded = std::function<void(Vorn::LocalizationStatus, const std::optional<Vorn::DownloadInfo>&)>;
  Routine DownloadStrings(Vorn::RemoteAssetsClient& client, Downloaded done = {});

  // The packaged table with the changes of the downloaded one. Reads the files at once.
  std::optional<Table> LoadMergedLocalAndRemoteStrings(const std::string& languageId) const;
  // "" if that language isn't loaded
  std::string GetLocalLocalizationVersion(const std::string& languageId) const;

  // Labels change their texts when one of these signals is raised.
  Signal<> OnStringsLoaded, OnLanguageChanged;

private:
  template <class T>
  static std::string ToText(const T& value) {
    if constexpr (std::is_floating_point_v<T>) {
      char text[32];
      // Writes 12.5 as "12.5" and 7 as "7"
      std::snprintf(text, sizeof text, "%.7g", static_cast<double>(value));
      return text;
    } else if constexpr (std::is_arithmetic_v<T>) {
      return std::to_string(value);
    } else {
      return std::string(value);
    }
  }
  void ReadMetadata();
  std::string DownloadedPath(const std::string& languageId) const;
  bool IsNewer(const Vorn::LocalizationInfo& offered) const;
  // `done` gets a finished future, which throws if the file can't be used.
  Routine ReadDownloadedLanguageAsync(std::string path, std::function<void(std::future<Table>)> done);
  Routine ReadLocalAndDownloadedLanguages(std::string languageId, std::function<void(Table)> done);

  World& _world;
  IContent& _content;
  Preferences& _preferences;
  const std::string _downloadFolder;
  mutable std::string _selected;
  std::vector<LocalizationLanguage> _buildTimeLanguages;
  std::optional<Table> _english;
  std::optional<Table> _other;  // the table of the selected language, unless that is English
};

// Returns "" if the table has no version.
std::string VersionOf(const LocalizationManager::Table& table);

// Replaces {0}, {1}, ... in the text with the arguments. {{ and }} stand for braces. Throws
// std::invalid_argument for other braces, and for an argument that isn't given.
std::string FormatText(const std::string& text, const std::vector<std::string>& args);
// Returns "{0}{1}" for "{0} kills {1}".
std::string ValuesIn(const std::string& text);

}  // namespace Skelder
