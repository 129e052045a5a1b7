#pragma once

#include "ListedFiles.h"

namespace protos {
class ConfigGameInfo;
}

namespace Skelder {

// Finds numbers in a game configuration that are missing, although their absence is valid for a client: it
// would sell for nothing, or never give what the designer meant to. `lastLeague` is the highest league that
// has a look.
void CheckBalanceNumbers(const protos::ConfigGameInfo& balance, const std::string& file, int lastLeague,
                         Mistakes& mistakes);

}  // namespace Skelder
