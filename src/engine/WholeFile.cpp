#include "engine/WholeFile.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <unistd.h>

namespace Skelder {

std::optional<std::string> ReadWholeFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return std::nullopt;
  std::ostringstream content;
  content << file.rdbuf();
  return std::move(content).str();
}

namespace {

bool WriteAll(int file, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    if (written < 0 && errno != EINTR) return false;
    if (written > 0) content.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

}  // namespace

void WriteWholeFile(const std::string& path, std::string_view content, FileReaders readers) {
  // The temporary file needs its own name for each process, because several can write the same file.
  const std::string aside = path + "." + std::to_string(getpid()) + ".new";
  const int file = open(aside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC,
                        readers == FileReaders::OnlyItsUser ? 0600 : 0644);
  const bool written = file >= 0 && WriteAll(file, content);
  const int problem = errno;
  if (file >= 0) close(file);
  if (written && std::rename(aside.c_str(), path.c_str()) == 0) return;
  const std::string why = std::strerror(written ? errno : problem);
  unlink(aside.c_str());
  throw std::runtime_error("Can't write " + path + ": " + why);
}

}  // namespace Skelder
