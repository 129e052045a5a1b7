#pragma once

#include <string>
#include <string_view>

namespace Skelder {

// Lines that wait on the device until a server has received them. When Add returns, the line is in the file.
// It leaves the file only when the server has received all lines. So if the game ends at a bad moment, a line
// may be sent twice, but never gets lost.
class EventFile {
public:
  static constexpr size_t MostBytes = 1 << 20;

  // With an empty path, the lines are kept in memory only.
  explicit EventFile(const std::string& path);
  ~EventFile();
  EventFile(const EventFile&) = delete;

  // `line` has no line break. Further lines are dropped while the file is full.
  void Add(std::string_view line);
  // The lines that the server hasn't received yet, the oldest first
  std::string_view Waiting() const { return std::string_view(_lines).substr(_taken); }
  // Removes the first `bytes` of the waiting lines, because the server has received them.
  void Take(size_t bytes);

private:
  void Shorten(size_t size);
  void GiveUp();

  int _file = -1;
  std::string _lines;  // the file's content
  size_t _taken = 0;
  bool _isFull = false;
};

}  // namespace Skelder
