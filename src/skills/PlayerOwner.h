#pragma once

#include <cstdint>

namespace Skelder {

// On what a player has thrown or placed: the network id of that player.
class IPlayerOwner {
public:
  virtual ~IPlayerOwner() = default;
  virtual uint32_t GetOwnerId() const = 0;
};

}  // namespace Skelder
