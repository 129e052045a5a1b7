#include "services/EventFile.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>
#include <utility>

#include "engine/Log.h"
#include "engine/WholeFile.h"

namespace Skelder {

EventFile::EventFile(const std::string& path) {
  if (path.empty()) return;
  std::error_code problem;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), problem);
  _file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (_file < 0) {
    GiveUp();
    return;
  }
  _lines = ReadWholeFile(path).value_or("");
  // The last line may be incomplete, because the game ended while it wrote.
  _lines.resize(_lines.rfind('\n') + 1);
  Shorten(_lines.size());
}

EventFile::~EventFile() {
  if (_file >= 0) close(_file);
}

void EventFile::Add(std::string_view line) {
  if (_lines.size() + line.size() >= MostBytes) {
    if (!std::exchange(_isFull, true))
      LogWarning("Too many events wait for the server: new ones are dropped");
    return;
  }
  const size_t before = _lines.size();
  _lines.append(line).push_back('\n');
  const size_t size = _lines.size() - before;
  errno = ENOSPC;  // a full disk may take a part of the line, which isn't an error for the system
  if (_file >= 0 && write(_file, &_lines[before], size) != static_cast<ssize_t>(size)) GiveUp();
}

void EventFile::Take(size_t bytes) {
  _taken += bytes;
  if (_taken < _lines.size()) return;
  _lines.clear();
  _taken = 0;
  _isFull = false;
  Shorten(0);
}

void EventFile::Shorten(size_t size) {
  if (_file >= 0 && ftruncate(_file, static_cast<off_t>(size)) != 0) GiveUp();
}

// Events that wait in the file already are sent after the next start.
void EventFile::GiveUp() {
  LogError(
      std::string("Analytics events are kept only until the game ends, since their file can't be written: ") +
      std::strerror(errno));
  if (_file >= 0) close(std::exchange(_file, -1));
}

}  // namespace Skelder
