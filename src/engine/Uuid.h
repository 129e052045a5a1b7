#pragma once

#include <string>

namespace Skelder {

// Returns random bytes that nobody can guess, for identifiers and keys.
std::string UnguessableBytes(size_t count);

// Returns a new random identifier in the usual form: 36 characters in lower case, with hyphens.
std::string NewUuid();

}  // namespace Skelder
