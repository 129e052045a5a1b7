#pragma once

#include <string>

#include "../support/NewFolder.h"
#include "Paths.h"
#include "PlayerDevice.h"
#include "engine/WholeFile.h"

namespace Skelder {

inline std::string BuildFile(const std::string& path) {
  return ReadWholeFile(SKELDER_BUILD_DIR "/" + path).value();
}

}  // namespace Skelder
