/*
 * Holds an flock on a file in the folder from construction to destruction, and polls for it until
 * the time runs out.
 */
#include "client/OnlyGame.h"

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <stdexcept>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace Skelder {

OnlyGame::OnlyGame(const std::string& folder, double seconds) {
  std::error_code problem;  // A folder that can't be written needs no protection.
  std::filesystem::create_directories(folder, problem);
  // If this fails, _lock is negative and the game goes on without a lock. O_CLOEXEC keeps programs
  // started from here from inheriting it.
  _lock = open((folder + "/game.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (_lock >= 0 && flock(_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
    if (std::chrono::steady_clock::now() >= end) {
      // The destructor doesn't run when a constructor throws.
      close(_lock);
      throw std::runtime_error("another game already uses the files in " + folder +
                               "; for a second player, set XDG_DATA_HOME to another folder");
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
}

OnlyGame::~OnlyGame() {
  if (_lock >= 0) close(_lock);
}

}  // namespace Skelder
