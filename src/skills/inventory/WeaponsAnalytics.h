#pragma once

#include <cstdint>
#include <string>

// A player's three weapons as text for analytics: "[Gun(Rare),,Bomb(Epic)]".
namespace Skelder {

class GameInventoryController;

// Packs the weapons into a number, which is sent when a player dies: one digit each for category and rarity.
// The first weapon has the highest two digits.
int32_t GetWeaponsInt(const GameInventoryController& inventory);
std::string GetWeaponsFromInt(int32_t packed);
std::string GetWeaponsAnalytics(const GameInventoryController& inventory);

}  // namespace Skelder
