#pragma once

#include <filesystem>
#include <string>
#include <unistd.h>

namespace Skelder {

// Returns an empty folder for a test.
inline std::string NewFolder(const std::string& name) {
  const std::string folder =
      std::filesystem::temp_directory_path() / ("skelder-" + std::to_string(getpid()) + name);
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  return folder;
}

}  // namespace Skelder
