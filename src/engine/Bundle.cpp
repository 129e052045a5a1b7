#include "engine/Bundle.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <physfs.h>
#include <set>

namespace Skelder {

namespace {
std::string LastProblem() {
  const char* text = PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode());
  return text ? text : "unknown problem";
}

// PhysicsFS has one tree of files for the whole process. Each source gets its own place in it, so that each
// bundle sees only its own sources.
std::string Mount(const std::string& source) {
  static const bool ready = PHYSFS_init(nullptr) != 0;
  if (!ready) throw ContentError("PhysicsFS does not start: " + LastProblem());
  PHYSFS_permitSymbolicLinks(1);
  std::error_code missing;
  std::string path = std::filesystem::canonical(source, missing).string();
  if (missing) throw ContentError(source + ": there is no such folder or packed file");
  std::string place = "/" + std::to_string(std::hash<std::string>()(path));
  if (PHYSFS_exists(place.c_str())) return place + "/";
  // PhysicsFS opens a packed file again for each file in it. By then, a build may have put another one in its
  // place, with everything elsewhere. The path of the open file leads to the former one.
  if (std::filesystem::is_regular_file(path)) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file >= 0) path = "/proc/self/fd/" + std::to_string(file);
  }
  if (!PHYSFS_mount(path.c_str(), place.c_str(), 1))
    throw ContentError(source + ": expected a folder or a packed file (" + LastProblem() + ")");
  return place + "/";
}
}  // namespace

Bundle::Bundle(const std::vector<std::string>& sources) {
  for (const std::string& source : sources) _mounts.insert(_mounts.begin(), Mount(source));
}

std::optional<std::string> Bundle::Read(const std::string& path) {
  for (const std::string& mount : _mounts) {
    PHYSFS_File* file = PHYSFS_openRead((mount + path).c_str());
    if (!file) continue;
    std::string text(static_cast<size_t>(std::max<PHYSFS_sint64>(PHYSFS_fileLength(file), 0)), '\0');
    PHYSFS_sint64 read = PHYSFS_readBytes(file, text.data(), text.size());
    PHYSFS_close(file);
    if (read != static_cast<PHYSFS_sint64>(text.size()))
      throw ContentError(path + ": can't be read to its end (" + LastProblem() + ")");
    return text;
  }
  return std::nullopt;
}

std::vector<std::string> Bundle::List(const std::string& folder) {
  std::set<std::string> names;
  for (const std::string& mount : _mounts) {
    char** entries = PHYSFS_enumerateFiles((mount + folder).c_str());
    for (char** entry = entries; entry && *entry; entry++) {
      PHYSFS_Stat stat;
      bool known = PHYSFS_stat((mount + folder + "/" + *entry).c_str(), &stat) != 0;
      if (known && stat.filetype == PHYSFS_FILETYPE_REGULAR) names.insert(*entry);
    }
    PHYSFS_freeList(entries);
  }
  return {names.begin(), names.end()};
}

}  // namespace Skelder
