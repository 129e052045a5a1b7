#pragma once

#include <deque>

#include "core/StickerType.h"
#include "engine/World.h"

namespace Skelder {

// The stickers that a player in the lobby has sent and that the landing map hasn't shown yet. The component
// destroys itself when the last one is taken.
class LandingSticker final : public Component {
public:
  void AddSticker(StickerType type) {
    constexpr size_t most = 20;  // the map shows them all within five seconds
    if (_typeQueue.size() < most) _typeQueue.push_back(type);
  }
  StickerType ConsumeSticker() {
    StickerType type = _typeQueue.front();
    _typeQueue.pop_front();
    if (_typeQueue.empty()) GetWorld().Destroy(this);
    return type;
  }

private:
  std::deque<StickerType> _typeQueue;
};

}  // namespace Skelder
