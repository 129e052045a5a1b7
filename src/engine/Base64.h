#pragma once

#include <string>

namespace Skelder {

std::string ToBase64(const std::string& bytes);
// Reads up to the first letter that is no digit.
std::string FromBase64(const std::string& text);

}  // namespace Skelder
