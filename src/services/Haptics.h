#pragma once

// Short vibrations of the device. Desktops have none.
namespace Skelder::Haptics {

inline void LightImpact() {}

}  // namespace Skelder::Haptics
