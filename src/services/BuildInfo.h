#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/Singleton.h"

namespace Skelder {

// Describes the build, from the packaged text "BuildInfo".
struct BuildInfoData {
  std::string AppVersion, BuildNumber, BuildDate;
  bool IsRetail = false, IsEngineDevelopment = false;
  std::string CompanyName, ProductName, iPhoneBundleIdentifier;

  static constexpr auto Fields = FieldList(
      Field("AppVersion", &BuildInfoData::AppVersion), Field("BuildNumber", &BuildInfoData::BuildNumber),
      Field("BuildDate", &BuildInfoData::BuildDate), Field("IsRetail", &BuildInfoData::IsRetail),
      Field("IsEngineDevelopment", &BuildInfoData::IsEngineDevelopment),
      Field("CompanyName", &BuildInfoData::CompanyName), Field("ProductName", &BuildInfoData::ProductName),
      Field("iPhoneBundleIdentifier", &BuildInfoData::iPhoneBundleIdentifier));

  // Throws std::invalid_argument for a text in another format, or for a switch that is neither true nor
  // false.
  static BuildInfoData Load(std::string_view text);
  std::string ToText() const;
};

// Needs the world's Preferences. The text comes from its packaged content, if that has one.
class BuildInfo : public Vorn::AutoCreateManager<BuildInfo> {
public:
  // Empty when the text is missing or wrong.
  static std::string BuildNumber(World& world);
  static std::string AppVersion(World& world);
  // The game's address in the device's store, where players rate and update it.
  static std::string StorePage(World& world);
  static bool HasBuildNumberChanged(World& world);

  std::optional<BuildInfoData> Data;
  std::string LastRunBuildNumber;

protected:
  void Awake() override;
};

}  // namespace Skelder
