#pragma once

#include <cstdint>
#include <string>

#include "metagame/MetagameConfigCollection.h"
#include "services/LocalizationManager.h"

// Texts and numbers as the screens show them.
namespace Skelder::MetagameUtil {

// The two largest units: "59s", "1m 1s", "1h 1m", "1d 1h".
std::string PrettyStringFromSeconds(int64_t seconds);
// The largest unit, at most hours: "59s", "1m", "25h".
std::string SimplePrettyStringFromSeconds(int64_t seconds);
// The same, with another size for the letters.
std::string PrettierStringFromSeconds(int64_t seconds, int size);
std::string SimplePrettierStringFromSeconds(int64_t seconds, int size);
std::string ShortenTimeCharacters(const std::string& text, int size);

// The number that an item adds at this level, in the unit of its description.
float ItemBonus(const MetagameItemConfig& config, const std::string& itemKey, int32_t level);
std::string ItemDescription(const LocalizationManager& texts, const MetagameItemConfig& config,
                            const std::string& itemKey, int32_t level);

}  // namespace Skelder::MetagameUtil
