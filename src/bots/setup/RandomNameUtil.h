#pragma once

#include <string>
#include <vector>

#include "engine/Random.h"

// What bots call themselves: like people, so that nobody can tell them apart by it.
namespace Skelder::RandomNameUtil {

const std::vector<std::string>& Names();
std::string getRandomName(Random& random);
std::string getGuardName();
// Four hexadecimal digits
std::string GetRandomTeamId(Random& random);

}  // namespace Skelder::RandomNameUtil
