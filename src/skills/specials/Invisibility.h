#pragma once

namespace Skelder {

// Part of a player who can become invisible. Returns whether another player can see it all the same.
class IInvisibility {
public:
  virtual ~IInvisibility() = default;
  virtual bool IsBeingSeenBySomeone() const = 0;
};

}  // namespace Skelder
