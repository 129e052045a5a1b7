#pragma once

#include <set>
#include <string>

#include "metagame/Reward.h"

namespace protos {
class ConfigGameInfo;
}

namespace Skelder {

// The chests that the backend gives for matches, in this order again and again.
inline constexpr const char* MatchChestTypes[] = {"silver", "silver", "silver", "silver", "gold"};

enum class BalanceUse { Backend, FirstRun };

// Returns all mistakes in a balance that can be read, but would hurt players: it would give products away, or
// lacks a chest that players win. The build refuses to pack such a balance, and the backend to start with it.
std::set<std::string> MistakesIn(const protos::ConfigGameInfo& balance, BalanceUse use);

// Whether the reward's type stands for something that is chosen for each player, such as "new" for an animal
// that the player doesn't have.
bool IsChosen(const Reward& reward);

}  // namespace Skelder
