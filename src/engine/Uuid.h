#pragma once

#include <string>

namespace Skelder {

// Random bytes that nobody can guess, for whatever names or admits a player.
std::string UnguessableBytes(size_t count);

// A new random identifier in its usual form: 36 characters, lower case, with hyphens.
std::string NewUuid();

}  // namespace Skelder
