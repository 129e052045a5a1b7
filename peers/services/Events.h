#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <unordered_set>

namespace Skelder {

// Collects the players' events in one file, a line of JSON each. docs/events.md tells operators of it.
class Events {
public:
  // Goes on with a file that exists. Throws std::runtime_error when it can't be written.
  explicit Events(std::string file);

  // Takes lines of JSON as a game sends them. An event that is there already is left out, and a line that is
  // no event is logged. Returns once the others are on the disk; throws std::runtime_error when they can't be
  // written, and the game sends them again. Any thread.
  void Take(std::string_view lines);

private:
  const std::string _file;
  std::mutex _lock;
  std::unordered_set<size_t> _known;  // hashes of all ids
};

}  // namespace Skelder
