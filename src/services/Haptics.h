#pragma once

// Short pulses that the hand feels. A desktop has nothing that could give them.
namespace Skelder::Haptics {

inline void LightImpact() {}

}  // namespace Skelder::Haptics
