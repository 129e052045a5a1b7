#pragma once

#include <string>

#include "engine/sound/SoundDevice.h"

namespace Skelder {

// Writes alternating left and right samples to a WAV file. Throws std::runtime_error.
void WriteWav(const std::string& path, const Samples& stereo);

}  // namespace Skelder
