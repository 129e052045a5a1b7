#include "services/LocalizationManager.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <thread>

#include "services/RemoteAssetsClient.h"
#include "services/Version.h"

namespace Skelder {

namespace {
void DLog(const std::string& text) {
  LogInfo("[Vorn.LocalizationManager] " + text);
}
void DLogWarn(const std::string& text) {
  LogWarning("[Vorn.LocalizationManager] " + text);
}
void DLogError(const std::string& text) {
  LogError("[Vorn.LocalizationManager] " + text);
}

// Languages by their own names
constexpr std::pair<std::string_view, std::string_view> NativeNames[] = {
    {"en-US", "English"},  {"en-GB", "English"},    {"pt-BR", "Português"}, {"pt-PT", "Português"},
    {"es-ES", "Español"},  {"es-MX", "Español"},    {"fr-FR", "Français"},  {"de-DE", "Deutsch"},
    {"it-IT", "Italiano"}, {"nl-NL", "Nederlands"}, {"pl-PL", "Polski"},    {"tr-TR", "Türkçe"},
};

LocalizationLanguage Describe(const std::string& id) {
  for (const auto& [known, name] : NativeNames)
    if (known == id) return {id, std::string(name)};
  DLogWarn("Failed to get culture information: there is none for \"" + id + "\"");
  return {id, id};
}

// The game's own texts. Empty if they can't be read.
LocalizationManager::Table ReadPackagedTable(IContent& content, const std::string& languageId) {
  const std::string path = "Localization/" + languageId + ".json";
  try {
    if (const auto text = content.Read(path)) return LoadJson<LocalizationManager::Table>(*text, path);
  } catch (const std::exception& error) {
    DLogWarn("Failed to load JSON file " + path + ": " + error.what());
  }
  return {};
}

struct UnreadableFile : ContentError {
  using ContentError::ContentError;
};

LocalizationManager::Table ReadFileTable(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw UnreadableFile(path + ": can't be read");
  std::string text(std::istreambuf_iterator<char>(file), {});
  const JsonDocument document = JsonDocument::Parse(text, path);
  if (!document.Root().IsNull()) return ReadJson<LocalizationManager::Table>(document.Root());
  DLogWarn("Could not deserialize json, string is: " + text);
  return {};
}

void LayOver(LocalizationManager::Table& table, LocalizationManager::Table newer) {
  for (auto& [key, text] : newer) table[key] = std::move(text);
}

// After an update of the game, its own texts may be newer than the downloaded ones.
void LayDownloadedOver(LocalizationManager::Table& packaged, LocalizationManager::Table downloaded) {
  const std::string version = VersionOf(packaged), other = VersionOf(downloaded);
  if (!version.empty() && !other.empty() && Version::Parse(other) < Version::Parse(version))
    return DLog("The downloaded texts are older than the game's and are left out: " + other + " and " +
                version);
  LayOver(packaged, std::move(downloaded));
}
}  // namespace

std::string VersionOf(const LocalizationManager::Table& table) {
  const auto found = table.find(LocalizationManager::VersionKey);
  return found == table.end() ? "" : found->second;
}

std::string FormatText(const std::string& text, const std::vector<std::string>& args) {
  std::string formatted;
  for (size_t at = 0; at < text.size(); at++) {
    char letter = text[at];
    if (letter != '{' && letter != '}') {
      formatted += letter;
    } else if (at + 1 < text.size() && text[at + 1] == letter) {
      formatted += letter;
      at++;
    } else {
      size_t end = letter == '{' ? text.find('}', at) : std::string::npos;
      std::string number = end == std::string::npos ? "" : text.substr(at + 1, end - at - 1);
      if (number.empty() || number.size() > 3 || number.find_first_not_of("0123456789") != std::string::npos)
        throw std::invalid_argument("a brace without its number in \"" + text + "\"");
      size_t index = std::stoul(number);
      if (index >= args.size())
        throw std::invalid_argument("there is no argument {" + number + "} for \"" + text + "\"");
      formatted += args[index];
      at = end;
    }
  }
  return formatted;
}

std::string ValuesIn(const std::string& text) {
  std::string values;
  for (char number = '0'; number <= '9'; number++)
    if (const std::string value{'{', number, '}'}; text.find(value) != std::string::npos) values += value;
  return values;
}

LocalizationManager::LocalizationManager(World& world, IContent& content, Preferences& preferences,
                                         std::string downloadFolder)
    : _world(world),
      _content(content),
      _preferences(preferences),
      _downloadFolder(std::move(downloadFolder)) {}

LocalizationManager* LocalizationManager::Instance(World& world) {
  auto* manager = world.FindService<LocalizationManager>();
  if (!manager)
    DLogWarn("Instance is null. Make sure that the LocalizationManager class is located on the Scene.");
  return manager;
}

void LocalizationManager::Initialize(const std::string& languageId) {
  ReadMetadata();
  SetSelectedLanguage(languageId);
  _english.emplace();
}

void LocalizationManager::ReadMetadata() {
  constexpr const char* Path = "Localization/localization_metadata.json";
  _buildTimeLanguages.clear();
  try {
    auto text = _content.Read(Path);
    if (!text) throw ContentError("Failed to parse JSON file");
    JsonDocument document = JsonDocument::Parse(*text, Path);
    for (const char* key : {"build_time_languages", "using_keep_file"})
      if (!document.Root().Find(key))
        throw ContentError("localization_metadata.json is incomplete (missing " + std::string(key) + ")");
    for (const auto& id : ReadJson<std::vector<std::string>>(document.Root().Need("build_time_languages")))
      _buildTimeLanguages.push_back(Describe(id));
  } catch (const std::exception& error) {
    DLogWarn("Failed to load localization_metadata.json: " + std::string(error.what()));
  }
}

std::string LocalizationManager::SelectedLanguage() const {
  if (_selected.empty()) _selected = _preferences.GetString(KeyLocalizationSelectedLanguage);
  return _selected;
}

void LocalizationManager::SetSelectedLanguage(const std::string& languageId) {
  if (languageId == _selected) return;
  _selected = languageId;
  _preferences.SetString(KeyLocalizationSelectedLanguage, languageId);
  _preferences.Save();
}

std::string LocalizationManager::Find(const std::string& key, const std::vector<std::string>& args) const {
  if (!_english) return key;
  for (const Table* table : {_other ? &*_other : nullptr, &*_english}) {
    if (!table) continue;
    auto found = table->find(key);
    if (found == table->end()) continue;
    try {
      return FormatText(found->second, args);
    } catch (const std::invalid_argument& error) {
      DLogError("Format exception: " + std::string(error.what()));
    }
  }
  return key;
}

// Loading

std::string LocalizationManager::DownloadedPath(const std::string& languageId) const {
  std::error_code error;
  if (_downloadFolder.empty()) return "";
  auto path = std::filesystem::path(_downloadFolder) / (languageId + ".json");
  return std::filesystem::exists(path, error) ? path.string() : "";
}

std::optional<LocalizationManager::Table> LocalizationManager::LoadMergedLocalAndRemoteStrings(
    const std::string& languageId) const {
  if (!Initialized() && languageId != EnglishLangId) {
    DLogError("Cannot load language strings, instance was not initialized");
    return std::nullopt;
  }
  Table table = ReadPackagedTable(_content, languageId);
  std::string downloaded = DownloadedPath(languageId);
  if (downloaded.empty()) return table;
  try {
    LayDownloadedOver(table, ReadFileTable(downloaded));
  } catch (const std::exception& error) {
    DLogWarn("Failed to read downloaded file in " + downloaded + ": " + error.what());
  }
  return table;
}

Routine LocalizationManager::ReadDownloadedLanguageAsync(std::string path,
                                                         std::function<void(std::future<Table>)> done) {
  std::packaged_task<Table()> read([path] { return ReadFileTable(path); });
  std::future<Table> table = read.get_future();
  std::thread(std::move(read)).detach();
  auto isRead = [&table] { return table.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
  co_await Until(isRead);
  done(std::move(table));
}

Routine LocalizationManager::ReadLocalAndDownloadedLanguages(std::string languageId,
                                                             std::function<void(Table)> done) {
  Table table = ReadPackagedTable(_content, languageId);
  std::string downloaded = DownloadedPath(languageId);
  if (!downloaded.empty()) {
    std::function<void(std::future<Table>)> take = [&table](std::future<Table> newer) {
      try {
        LayDownloadedOver(table, newer.get());
      } catch (const UnreadableFile& error) {
        DLogError("Failed to load downloaded language json: " + std::string(error.what()));
      } catch (const std::exception& error) {
        DLogError("Failed to load downloaded language: " + std::string(error.what()));
      }
    };
    co_await ReadDownloadedLanguageAsync(downloaded, take);
  }
  done(std::move(table));
}

// The callbacks are variables: GCC 12 destroys a closure twice that is made within a co_await.
Routine LocalizationManager::LoadLanguageStrings(Done done) {
  DLog("Loading language strings for " + SelectedLanguage());
  std::function<void(Table)> takeEnglish = [this](Table table) { _english = std::move(table); };
  co_await ReadLocalAndDownloadedLanguages(EnglishLangId, takeEnglish);
  std::string selected = SelectedLanguage();
  if (selected != EnglishLangId && !selected.empty()) {
    std::function<void(Table)> takeOther = [this](Table table) { _other = std::move(table); };
    co_await ReadLocalAndDownloadedLanguages(selected, takeOther);
  }
  OnStringsLoaded();
  if (done) done();
}

Routine LocalizationManager::SetPreferredLanguage(std::string languageId, Done done) {
  if (languageId.empty()) throw std::invalid_argument("languageId");
  if (!Initialized()) {
    DLogError("Cannot set language before initializing the lib.");
  } else if (languageId != SelectedLanguage()) {
    DLog("Selecting language " + languageId);
    SetSelectedLanguage(languageId);
    _other.reset();
    if (languageId != EnglishLangId) {
      // The player may choose another language meanwhile.
      std::function<void(Table)> take = [this, languageId](Table table) {
        if (SelectedLanguage() == languageId) _other = std::move(table);
      };
      co_await ReadLocalAndDownloadedLanguages(languageId, take);
    }
    OnLanguageChanged();
  }
  if (done) done();
}

void LocalizationManager::StartLoadLanguageStrings(Done done) {
  _world.StartRoutine(LoadLanguageStrings(std::move(done)), this);
}
void LocalizationManager::StartSetPreferredLanguage(std::string languageId, Done done) {
  _world.StartRoutine(SetPreferredLanguage(std::move(languageId), std::move(done)), this);
}

std::string LocalizationManager::GetLocalLocalizationVersion(const std::string& languageId) const {
  const std::optional<Table>& table = languageId == EnglishLangId ? _english : _other;
  if (!table || (languageId != EnglishLangId && languageId != SelectedLanguage())) return "";
  return VersionOf(*table);
}

// Downloading

bool LocalizationManager::IsNewer(const Vorn::LocalizationInfo& offered) const {
  const auto found = offered.metadata.find(VersionKey);
  if (found == offered.metadata.end()) {
    DLogError(
        "File metadata does not contain the vorn_i18n_version key, it means it was updated without the i18n "
        "command line tool, ignoring download");
    return false;
  }
  const std::string remote = found->second, local = GetLocalLocalizationVersion(offered.language);
  if (local.empty()) {
    DLogWarn(
        "Local language version was not found, this implies that the language is not available locally or it "
        "is incomplete (.localization.keep), will download it from the server.");
    return true;
  }
  try {
    const auto order = Version::Parse(remote) <=> Version::Parse(local);
    if (order == 0)
      DLog("Remote version is the same as local one, ignoring download (version: " + local + ")");
    if (order < 0)
      DLog("Remote version is the SMALLER than local one, ignoring download (local: " + local +
           ", remote: " + remote + ")");
    return order > 0;
  } catch (const std::invalid_argument& mistake) {
    DLogError("Failed to create version objects from strings " + local + " and " + remote +
              ", ignoring remote download: " + mistake.what());
    return false;
  }
}

Routine LocalizationManager::DownloadStrings(Vorn::RemoteAssetsClient& client, Downloaded done) {
  using Vorn::LocalizationStatus;
  if (_downloadFolder.empty()) {  // This device can't store files.
    if (done) done(LocalizationStatus::UserCancel, std::nullopt);
    co_return;
  }
  DLog("Requesting download for " + SelectedLanguage());
  LocalizationStatus status = LocalizationStatus::ServerError;
  std::optional<Vorn::DownloadInfo> info;
  Vorn::RemoteAssetsClient::Completion finish = [&](LocalizationStatus how, const auto& what) {
    status = how;
    info = what;
  };
  std::function<bool(const Vorn::LocalizationInfo&)> isWanted = [this](const auto& offered) {
    return IsNewer(offered);
  };
  co_await client.DownloadLocalizationFile(SelectedLanguage(), _downloadFolder, finish, isWanted);
  DLog("Download finished: " + std::string(NameOf(status)));
  if (status == LocalizationStatus::SameLanguageDownloaded) {
    if (info->language != SelectedLanguage()) {
      DLogWarn("The language was changed before it was finished being downloaded!");
    } else {
      std::function<void(std::future<Table>)> take = [&](std::future<Table> table) {
        std::optional<Table>& texts = info->language == EnglishLangId ? _english : _other;
        if (!texts) texts.emplace();
        try {
          LayOver(*texts, table.get());
        } catch (const std::exception& error) {
          DLogWarn("Failed to read downloaded JSON file " + info->path + ": " + error.what());
        }
      };
      co_await ReadDownloadedLanguageAsync(info->path, take);
      OnStringsLoaded();
    }
  }
  if (done) done(status, info);
}

}  // namespace Skelder
