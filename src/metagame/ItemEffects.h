#pragma once

#include <string>
#include <vector>

#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

class MetagameItemConfig;

// An item's effects, as the match wants them.
std::vector<ItemEffect> EffectsOf(const MetagameItemConfig& config, const std::string& itemKey);

}  // namespace Skelder
