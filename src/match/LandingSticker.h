#pragma once

#include <deque>

#include "core/StickerType.h"
#include "engine/World.h"

namespace Skelder {

// On a lobby player: the stickers that it has sent and the landing map hasn't shown yet. Gone when empty.
class LandingSticker final : public Component {
public:
  void AddSticker(StickerType type) {
    constexpr size_t most = 20;  // five seconds' worth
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
