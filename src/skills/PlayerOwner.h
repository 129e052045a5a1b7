#pragma once

#include <cstdint>

namespace Skelder {

// Part of things that a player has thrown or placed. Returns the player's network id.
class IPlayerOwner {
public:
  virtual ~IPlayerOwner() = default;
  virtual uint32_t GetOwnerId() const = 0;
};

}  // namespace Skelder
