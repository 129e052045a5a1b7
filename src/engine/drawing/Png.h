#pragma once

#include <string_view>

#include "engine/drawing/Picture.h"

namespace Skelder {

// Throws std::invalid_argument if the bytes aren't a PNG file.
Pixels ReadPng(std::string_view bytes);

}  // namespace Skelder
