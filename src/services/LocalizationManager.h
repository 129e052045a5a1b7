#pragma once

#include <cstdio>
#include <functional>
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
  std::string DisplayName;  // its own name for itself, or the id
};

// The texts of the screens by key, in the player's language and otherwise in English. Tables lie in the
// content ("Localization/pt-BR.json"). Downloaded ones are laid over them, unless an update of the game has
// brought newer texts.
class LocalizationManager final : public Object {
public:
  static constexpr const char* EnglishLangId = "en-US";
  static constexpr const char* KeyLocalizationSelectedLanguage = "Localization.SelectedLanguage";
  static constexpr const char* VersionKey = "vorn_i18n_version";

  using Table = std::map<std::string, std::string>;
  using Done = std::function<void()>;

  // `downloadFolder` is where downloaded tables lie on the device; "" has none.
  LocalizationManager(World& world, IContent& content, Preferences& preferences,
                      std::string downloadFolder = "");
  // Null, with a warning, when this world has none.
  static LocalizationManager* Instance(World& world);

  void Initialize(const std::string& languageId);
  bool Initialized() const { return _english.has_value(); }
  const std::vector<LocalizationLanguage>& BuildTimeLanguages() const { return _buildTimeLanguages; }

  std::string SelectedLanguage() const;
  void SetSelectedLanguage(const std::string& languageId);

  // GetLocalizedString("char_level", 7): {0} in the text becomes 7. The key itself when no language has it.
  template <class... Args>
  std::string GetLocalizedString(const std::string& key, const Args&... args) const {
    return Find(key, {ToText(args)...});
  }
  std::string Find(const std::string& key, const std::vector<std::string>& args) const;

  // Routines that resume on later frames; `done` may be none.
  Routine LoadLanguageStrings(Done done = {});
  Routine SetPreferredLanguage(std::string languageId, Done done = {});
  void StartLoadLanguageStrings(Done done);
  void StartSetPreferredLanguage(std::string languageId, Done done);

  // Fetches a newer table of the selected language, if there is one, and lays it over the texts at once.
  // `client` has to live as long as the routine; `done` is always called.
  using Downloaded = std::function<void(Vorn::LocalizationStatus, const std::optional<Vorn::DownloadInfo>&)>;
  Routine DownloadStrings(Vorn::RemoteAssetsClient& client, Downloaded done = {});

  // The packaged table with the downloaded one over it, read at once.
  std::optional<Table> LoadMergedLocalAndRemoteStrings(const std::string& languageId) const;
  // "" when that language isn't loaded.
  std::string GetLocalLocalizationVersion(const std::string& languageId) const;

  // Labels refresh when this is raised.
  Signal<> OnStringsLoaded, OnLanguageChanged;

private:
  template <class T>
  static std::string ToText(const T& value) {
    if constexpr (std::is_floating_point_v<T>) {
      char text[32];
      std::snprintf(text, sizeof text, "%.7g", static_cast<double>(value));  // 12.5, and 7 as 7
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
  Routine ReadDownloadedLanguageAsync(std::string path, std::function<void(Table)> done);
  Routine ReadLocalAndDownloadedLanguages(std::string languageId, std::function<void(Table)> done);

  World& _world;
  IContent& _content;
  Preferences& _preferences;
  const std::string _downloadFolder;
  mutable std::string _selected;
  std::vector<LocalizationLanguage> _buildTimeLanguages;
  std::optional<Table> _english;
  std::optional<Table> _other;  // of the selected language when that isn't English
};

// The text with {0}, {1}, ... replaced by the arguments; {{ and }} are braces. Throws std::invalid_argument
// when its braces make no sense or name an argument that is not given.
std::string FormatText(const std::string& text, const std::vector<std::string>& args);

}  // namespace Skelder
