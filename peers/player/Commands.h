#pragma once

#include <string>

#include "PlayerDevice.h"

namespace Skelder {

// Does what one line says: a word for each thing that a player can ask of the backend, "help" for all of
// them. Tells the outcome, and whatever the backend says unasked, on the standard output.
class Commands {
public:
  explicit Commands(Device& device);
  void Run(const std::string& line);

  // All words with what they do.
  static std::string Help();

private:
  Device& _device;
  std::unique_ptr<MetagameShopClient> _shop;
  std::unique_ptr<MetagameSyncClient> _accounts;
  std::vector<Connection> _news;
  friend struct CommandTable;
};

}  // namespace Skelder
