#pragma once

#include <cstdint>
#include <string>

// A player's three weapons as reports name them: "[Gun(Rare),,Bomb(Epic)]".
namespace Skelder {

class GameInventoryController;

// Packed into a number, as it travels with the news of a death: a digit each for category and rarity, the
// first weapon in the highest two.
int32_t GetWeaponsInt(const GameInventoryController& inventory);
std::string GetWeaponsFromInt(int32_t packed);
std::string GetWeaponsAnalytics(const GameInventoryController& inventory);

}  // namespace Skelder
