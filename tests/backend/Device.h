#pragma once

#include <filesystem>
#include <string>

#include "Paths.h"
#include "PlayerDevice.h"
#include "engine/WholeFile.h"

namespace Skelder {

inline std::string BuildFile(const std::string& path) {
  return ReadWholeFile(SKELDER_BUILD_DIR "/" + path).value();
}

// An empty folder of this test's own.
inline std::string NewFolder(const std::string& name) {
  const std::string folder =
      std::filesystem::temp_directory_path() / ("skelder-" + std::to_string(getpid()) + name);
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  return folder;
}

}  // namespace Skelder
