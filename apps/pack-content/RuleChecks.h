#pragma once

#include "ListedFiles.h"

namespace Skelder {

class GameConfig;

// Reports what a match would leave out or replace without a word: items that don't exist, habits of unknown
// animals, effects of loadout items that nothing knows, and numbers that another file decides.
void CheckRules(ListedFiles& content, const GameConfig& config, Mistakes& mistakes);

}  // namespace Skelder
