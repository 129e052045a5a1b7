#pragma once

#include <string>
#include <string_view>

namespace Skelder {

// Lines that wait on the device until a server has taken them. Each is in the file when Add returns, and
// leaves it only when the server has all that waits: whenever the game ends, a line may be sent twice, but
// never gets lost.
class EventFile {
public:
  static constexpr size_t MostBytes = 1 << 20;

  // An empty path keeps them in memory only.
  explicit EventFile(const std::string& path);
  ~EventFile();
  EventFile(const EventFile&) = delete;

  // Without its line break. Further lines are dropped while the file is full.
  void Add(std::string_view line);
  // Whole lines, the oldest first.
  std::string_view Waiting() const { return std::string_view(_lines).substr(_taken); }
  // The server has the first bytes of what waits.
  void Take(size_t bytes);

private:
  void Shorten(size_t size);
  void GiveUp();

  int _file = -1;
  std::string _lines;  // as in the file
  size_t _taken = 0;
  bool _isFull = false;
};

}  // namespace Skelder
