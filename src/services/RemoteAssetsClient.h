#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/Routine.h"
#include "engine/http/HttpClient.h"
#include "services/KnownMembers.h"

namespace Skelder::Vorn {

// The services' answer when the game asks for a table of texts.
struct LocalizationInfo {
  std::string url;       // the table's address
  std::string language;  // the table's language, which may differ from the requested one
  int64_t version = 0;
  std::map<std::string, std::string> metadata;

  static constexpr auto Fields =
      FieldList(Field("url", &LocalizationInfo::url), Field("language", &LocalizationInfo::language),
                Field("version", &LocalizationInfo::version), Field("metadata", &LocalizationInfo::metadata));
  void ReadFrom(const JsonValue& json) { ReadKnownMembers(json, *this); }
};

struct DownloadInfo {
  std::string path;  // the path of the written file
  std::string language;
};

enum class LocalizationStatus : int32_t {
  SameLanguageDownloaded = 0,
  DifferentLanguageDownloaded = 1,
  Latest = 2,
  UserCancel = 3,
  NotFound = 4,
  ServerError = 5,
  NetworkError = 6
};
constexpr auto EnumTable(LocalizationStatus) {
  using enum LocalizationStatus;
  return EnumNames<LocalizationStatus>({{"SameLanguageDownloaded", SameLanguageDownloaded},
                                        {"DifferentLanguageDownloaded", DifferentLanguageDownloaded},
                                        {"Latest", Latest},
                                        {"UserCancel", UserCancel},
                                        {"NotFound", NotFound},
                                        {"ServerError", ServerError},
                                        {"NetworkError", NetworkError}});
}

// Asks the game's services for the newest table of texts of a language and downloads it.
class RemoteAssetsClient {
public:
  using Completion = std::function<void(LocalizationStatus, const std::optional<DownloadInfo>&)>;

  RemoteAssetsClient(HttpClient& http, std::string apiUrl, std::string projectName, int64_t buildNumber)
      : _http(http),
        _apiUrl(std::move(apiUrl)),
        _projectName(std::move(projectName)),
        _buildNumber(buildNumber) {}

  std::string GetLocalizationUrl(const std::string& language) const;
  // `completion` is called once. `isWanted` decides whether the offered table is downloaded; without it,
  // every table is. The client has to live as long as the routine.
  Routine DownloadLocalizationFile(std::string language, std::string folder, Completion completion,
                                   std::function<bool(const LocalizationInfo&)> isWanted);

private:
  HttpClient& _http;
  const std::string _apiUrl;
  const std::string _projectName;
  const int64_t _buildNumber;
};

}  // namespace Skelder::Vorn
