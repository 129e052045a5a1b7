#pragma once

#include <string>
#include <vector>

#include "engine/Random.h"

// Names for bots. They look like those of people, so that nobody can recognise a bot by its name.
namespace Skelder::RandomNameUtil {

const std::vector<std::string>& Names();
std::string getRandomName(Random& random);
std::string getGuardName();
// Four hexadecimal digits
std::string GetRandomTeamId(Random& random);

}  // namespace Skelder::RandomNameUtil
