#pragma once

#include <string>
#include <vector>

#include "engine/Random.h"

// Names for bots. They look like names that people choose, so that bots can't be recognised by them.
namespace Skelder::RandomNameUtil {

const std::vector<std::string>& Names();
std::string getRandomName(Random& random);
std::string getGuardName();
// Returns four hexadecimal digits.
std::string GetRandomTeamId(Random& random);

}  // namespace Skelder::RandomNameUtil
