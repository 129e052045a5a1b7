#pragma once

#include <string>
#include <variant>

#include "engine/rpc/QuentaClient.h"

namespace Skelder {

// The payload of an answer, or an error.
using QuentaResult = std::variant<std::string, QuentaError>;

}  // namespace Skelder
