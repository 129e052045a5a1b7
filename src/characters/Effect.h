#pragma once

#include <cstdint>

namespace Skelder {

// Effects on a player that last for some time and that everybody sees.
enum class EffectType : uint8_t { Unknown = 0, Slow = 1, Stun = 2, Slide = 3, Dash = 4, Tongue = 5 };

class IEffect {
public:
  virtual ~IEffect() = default;
  // With 0 seconds, the effect lasts until it is stopped.
  virtual void StartEffect(EffectType type, float seconds) = 0;
  virtual void StopEffect(EffectType type) = 0;
};

}  // namespace Skelder
