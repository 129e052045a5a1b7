#pragma once

#include <stdexcept>
#include <string>

namespace Skelder {

// The error of a server that couldn't open a TCP port. Libraries don't say why, so this function tries it
// again to name the cause.
std::runtime_error CantListen(const std::string& host, int port);

}  // namespace Skelder
