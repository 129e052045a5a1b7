#pragma once

#include "ListedFiles.h"

namespace Skelder {

// Loads the configuration as the game does, and checks everything that it names.
void CheckConfiguration(ListedFiles& content, Mistakes& mistakes);

}  // namespace Skelder
