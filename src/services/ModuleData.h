#pragma once

#include <string>

#include "core/AssetBundleLibrary.h"

namespace Skelder::Vorn {

// The settings of a service module: a record with a field list. Its file has the name of its type.
//   ModuleData::Load<NotificationsData>() reads content/config/NotificationsData.json.
// apps/pack-content loads these files too, so a mistake stops the build.
struct ModuleData {
  // Throws ContentError when the file is missing or wrong.
  template <class Settings>
  static Settings Load(IContent& content = *AssetBundleLibrary::OpenLocalBundle()) {
    return content.Load<Settings>("config/" + std::string(TypeName<Settings>()) + ".json");
  }
};

}  // namespace Skelder::Vorn
