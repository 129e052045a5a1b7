#pragma once

#include <string>

namespace Skelder {

// The hash by which our backend names a game configuration.
std::string HashOfConfig(const std::string& bytes);

// False if the bytes were changed on their way. Configurations travel over plain HTTP, but their hashes come
// from the backend over an encrypted connection. Hashes of another form can't be checked: other backends may
// name their configurations as they like.
bool MayHaveHash(const std::string& bytes, const std::string& hash);

}  // namespace Skelder
