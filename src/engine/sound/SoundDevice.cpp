#include "engine/sound/SoundDevice.h"

#include <algorithm>

#include "engine/Numbers.h"

namespace Skelder {

PackedSamples Pack(std::span<const float> samples) {
  PackedSamples packed(samples.size());
  std::ranges::transform(samples, packed.begin(),
                         [](float sample) { return RoundHalfEven<int16_t>(sample * 32767); });
  return packed;
}

}  // namespace Skelder
