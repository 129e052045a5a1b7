#pragma once

#include <cstdint>

namespace Skelder {

// Lasting effects on a player that everybody sees.
enum class EffectType : uint8_t { Unknown = 0, Slow = 1, Stun = 2, Slide = 3, Dash = 4, Tongue = 5 };

class IEffect {
public:
  virtual ~IEffect() = default;
  // 0 seconds: until stopped.
  virtual void StartEffect(EffectType type, float seconds) = 0;
  virtual void StopEffect(EffectType type) = 0;
};

}  // namespace Skelder
