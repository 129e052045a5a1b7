#pragma once

#include <string>
#include <variant>

#include "engine/rpc/QuentaClient.h"

namespace Skelder {

// An answer's payload, or why there is none.
using QuentaResult = std::variant<std::string, QuentaError>;

}  // namespace Skelder
