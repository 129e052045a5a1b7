#pragma once

#include <string>
#include <vector>

#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

class MetagameItemConfig;

// An item's effects, in the form that the match expects.
std::vector<ItemEffect> EffectsOf(const MetagameItemConfig& config, const std::string& itemKey);

}  // namespace Skelder
