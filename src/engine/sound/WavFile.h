#pragma once

#include <string>

#include "engine/sound/SoundDevice.h"

namespace Skelder {

// Left and right samples in turn, as a file that every player reads. Throws std::runtime_error.
void WriteWav(const std::string& path, const Samples& stereo);

}  // namespace Skelder
