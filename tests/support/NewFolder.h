#pragma once

#include <filesystem>
#include <string>
#include <unistd.h>
#include <vector>

namespace Skelder {

// Removes the folders of a test program when it ends.
class TestFolders {
public:
  ~TestFolders() {
    if (getpid() != _process) return;  // a child process that has ended without starting a program of its own
    std::error_code ignored;
    for (const std::string& folder : _folders) std::filesystem::remove_all(folder, ignored);
  }
  void Add(const std::string& folder) { _folders.push_back(folder); }

private:
  const pid_t _process = getpid();
  std::vector<std::string> _folders;
};

// Returns an empty folder for a test, which lasts until the test program ends.
inline std::string NewFolder(const std::string& name) {
  static TestFolders made;
  const std::string folder =
      std::filesystem::temp_directory_path() / ("skelder-" + std::to_string(getpid()) + name);
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  made.Add(folder);
  return folder;
}

}  // namespace Skelder
