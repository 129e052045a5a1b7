#include "services/RemoteAssetsClient.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/WholeFile.h"
#include "services/SecureNetworking.h"

namespace Skelder::Vorn {

namespace {

void DLogError(const std::string& message) {
  LogError("[RemoteAssetsClient] " + message);
}

// The text becomes part of a file's name, so only letters and hyphens are allowed.
bool IsLanguage(const std::string& text) {
  return !text.empty() && std::ranges::all_of(text, [](unsigned char letter) {
    return letter == '-' || (letter < 128 && std::isalnum(letter));
  });
}

std::optional<LocalizationInfo> Parse(const std::string& text) {
  try {
    return LoadJson<LocalizationInfo>(text, "table of texts");
  } catch (const ContentError&) {
    return std::nullopt;
  }
}

// Accepts only https, also after a redirection.
Answer<HttpAnswer> Fetch(HttpClient& http, const std::string& url) {
  Answer<HttpAnswer> answer;
  http.Send({.Url = url, .OnlyHttps = true}, [answer](const HttpAnswer& got) { answer.Set(got); });
  return answer;
}

}  // namespace

std::string RemoteAssetsClient::GetLocalizationUrl(const std::string& language) const {
  const SecureNetworking::QueryParameters parameters{{"language", language},
                                                     {"platform", "android"},
                                                     {"buildNumber", std::to_string(_buildNumber)},
                                                     {"projectName", _projectName}};
  return SecureNetworking::CreateRequest(_apiUrl, "/api/url/localization", "GET", "", "", "", &parameters)
      .Url;
}

Routine RemoteAssetsClient::DownloadLocalizationFile(std::string language, std::string folder,
                                                     Completion completion,
                                                     std::function<bool(const LocalizationInfo&)> isWanted) {
  using enum LocalizationStatus;
  const Answer<HttpAnswer> asked = Fetch(_http, GetLocalizationUrl(language));
  const HttpAnswer answer = co_await asked;
  if (answer.Status == 0) {
    DLogError("Network error: " + answer.Error);
    co_return completion(NetworkError, std::nullopt);
  }
  if (answer.Status == 404) co_return completion(NotFound, std::nullopt);
  if (answer.IsError()) {
    DLogError("Unknown error from server (" + std::to_string(answer.Status) + "): " + answer.Error);
    co_return completion(ServerError, std::nullopt);
  }
  const auto info = Parse(answer.Body);
  if (!info || !IsLanguage(info->language)) {
    DLogError("Failed to parse json from server");
    co_return completion(ServerError, std::nullopt);
  }

  const std::string path = folder + "/" + info->language;
  const auto stored = Parse(ReadWholeFile(path + "_meta.json").value_or(""));
  if (stored && stored->version >= info->version) co_return completion(Latest, std::nullopt);
  if (isWanted && !isWanted(*info)) co_return completion(UserCancel, std::nullopt);

  const Answer<HttpAnswer> fetched = Fetch(_http, info->url);
  const HttpAnswer table = co_await fetched;
  const bool isWritten = !table.IsError() && Guarded([&] {
    // An error page must not replace the last table. Reading a large table would take a whole frame, so only
    // its form is checked.
    if (!nlohmann::json::accept(table.Body)) throw ContentError(info->url + ": expected a table of texts");
    std::filesystem::create_directories(folder);
    WriteWholeFile(path + ".json", table.Body);
  });
  if (!isWritten) {
    if (table.IsError()) DLogError("Failed to download " + info->url + ": " + table.Error);
    co_return completion(ServerError, std::nullopt);
  }
  completion(info->language == language ? SameLanguageDownloaded : DifferentLanguageDownloaded,
             DownloadInfo{path + ".json", info->language});
}

}  // namespace Skelder::Vorn
