#pragma once

#include <string_view>

#include "engine/drawing/Picture.h"

namespace Skelder {

// Throws std::invalid_argument when the bytes are no picture.
Pixels ReadPng(std::string_view bytes);

}  // namespace Skelder
