#pragma once

namespace Skelder {

// On a player who can make itself invisible: whether somebody sees it all the same, while it is.
class IInvisibility {
public:
  virtual ~IInvisibility() = default;
  virtual bool IsBeingSeenBySomeone() const = 0;
};

}  // namespace Skelder
