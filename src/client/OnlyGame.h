#pragma once

#include <string>

namespace Skelder {

// Keeps a second game away from the player's files for as long as it exists. Both games would write over each
// other's files, and the last one to end could bring back an older account.
class OnlyGame {
public:
  // Throws std::runtime_error if another game uses the folder and doesn't end within this time.
  explicit OnlyGame(const std::string& folder, double seconds = 5);
  ~OnlyGame();
  OnlyGame(const OnlyGame&) = delete;

private:
  int _lock;
};

}  // namespace Skelder
