#include "services/BuildInfo.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "core/AssetBundleLibrary.h"
#include "engine/Preferences.h"

namespace Skelder {

namespace {

constexpr const char* FileName = "BuildInfo";
constexpr const char* Header = "[BuildInfo]";
constexpr const char* LastRunKey = "LastRunBuildNumber";

std::string Trimmed(std::string_view text) {
  constexpr const char* space = " \t\r\n";
  const size_t first = text.find_first_not_of(space);
  return first == std::string_view::npos
             ? ""
             : std::string(text.substr(first, text.find_last_not_of(space) - first + 1));
}

void Read(std::string_view value, std::string& field) {
  field = value;
}
void Read(std::string_view value, bool& field) {
  std::string lower(value);
  std::transform(lower.begin(), lower.end(), lower.begin(),
                 [](unsigned char letter) { return std::tolower(letter); });
  if (lower != "true" && lower != "false")
    throw std::invalid_argument("BuildInfo: expected True or False, found \"" + std::string(value) + "\"");
  field = lower == "true";
}

std::string Write(const std::string& field) {
  return field;
}
std::string Write(bool field) {
  return field ? "True" : "False";
}

}  // namespace

BuildInfoData BuildInfoData::Load(std::string_view text) {
  std::istringstream lines{std::string(text)};
  std::string line;
  std::getline(lines, line);
  if (line.ends_with('\r')) line.pop_back();
  if (line != Header) throw std::invalid_argument("Not a BuildInfo");
  BuildInfoData data;
  while (std::getline(lines, line)) {
    const size_t colon = line.find(':');
    if (colon == std::string::npos) continue;
    ForEachField(data, [&](std::string_view name, auto& field) {
      if (name == std::string_view(line).substr(0, colon))
        Read(Trimmed(std::string_view(line).substr(colon + 1)), field);
    });
  }
  return data;
}

std::string BuildInfoData::ToText() const {
  std::string text = std::string(Header) + "\n";
  ForEachField(*this, [&](std::string_view name, const auto& field) {
    text += std::string(name) + ": " + Write(field) + "\n";
  });
  return text;
}

void BuildInfo::Awake() {
  Vorn::AutoCreateManager<BuildInfo>::Awake();
  const auto content = AssetBundleLibrary::GetAssetBundleFromName("local-bundle");
  const auto text = content ? content->Read(FileName) : std::nullopt;
  if (!text || !Guarded([&] { Data = BuildInfoData::Load(*text); })) return;
  LogInfo(Data->ToText());

  auto& preferences = GetWorld().Service<Preferences>();
  LastRunBuildNumber = preferences.GetString(LastRunKey);
  LogInfo("Last run build number: " + LastRunBuildNumber);
  preferences.SetString(LastRunKey, Data->BuildNumber);
  preferences.Save();
}

std::string BuildInfo::BuildNumber(World& world) {
  BuildInfo* info = Instance(world);
  return info && info->Data ? info->Data->BuildNumber : "";
}
std::string BuildInfo::AppVersion(World& world) {
  BuildInfo* info = Instance(world);
  return info && info->Data ? info->Data->AppVersion : "";
}
std::string BuildInfo::StorePage(World& world) {
  BuildInfo* info = Instance(world);
  return "appstream://" + (info && info->Data ? info->Data->iPhoneBundleIdentifier : "");
}
bool BuildInfo::HasBuildNumberChanged(World& world) {
  BuildInfo* info = Instance(world);
  return info && info->Data && info->Data->BuildNumber != info->LastRunBuildNumber;
}

}  // namespace Skelder
