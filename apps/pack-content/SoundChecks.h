#pragma once

#include "ListedFiles.h"
#include "core/GameConfig.h"

namespace Skelder {

// Checks that all sounds that the content names exist.
void CheckSounds(ListedFiles& content, const GameConfig& config, AssetBundleWrapper& bundle,
                 Mistakes& mistakes);

}  // namespace Skelder
