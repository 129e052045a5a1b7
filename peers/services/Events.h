#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_set>

#include "engine/LogLimit.h"

namespace Skelder {

// Collects the players' events in one file, with a line of JSON for each. docs/events.md describes it for
// operators.
class Events {
public:
  // The database of the players may be on the same disk. So events leave this much of it free.
  static constexpr uintmax_t LeastFreeBytes = 1'000'000'000;

  // Appends to the file if it exists. Throws std::runtime_error if it can't be written.
  explicit Events(std::string file, uintmax_t leastFreeBytes = LeastFreeBytes);

  // Takes lines of JSON as a game sends them. Events that are already in the file are left out, and lines
  // that are not events are logged. Returns true once the other events are on the disk, and false while the
  // disk is nearly full. Throws std::runtime_error if they can't be written. The game sends events that were
  // not taken again. Can be called on any thread.
  bool Take(std::string_view lines);

private:
  // Returns false if the id is known already.
  bool Remember(size_t id);
  bool HasSpace();

  const std::string _file;
  const uintmax_t _leastFreeBytes;
  std::mutex _lock;
  // Hashes of the ids of the last events. When the first set is full, it becomes the second one.
  std::unordered_set<size_t> _known, _knownBefore;
  bool _isFull = false;
  LogLimit _wrongLines;
};

}  // namespace Skelder
