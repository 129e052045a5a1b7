#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <unordered_set>

namespace Skelder {

// Collects the players' events in one file, with a line of JSON for each. docs/events.md describes it for
// operators.
class Events {
public:
  // Appends to the file if it exists. Throws std::runtime_error if it can't be written.
  explicit Events(std::string file);

  // Takes lines of JSON as a game sends them. Events that are already in the file are left out, and lines
  // that are not events are logged. Returns once the other events are on the disk. If they can't be written,
  // this throws std::runtime_error, and the game sends them again. Can be called on any thread.
  void Take(std::string_view lines);

private:
  const std::string _file;
  std::mutex _lock;
  std::unordered_set<size_t> _known;  // hashes of the ids of all events
};

}  // namespace Skelder
