#pragma once

#include <functional>
#include <nlohmann/json.hpp>
#include <string>

// The settings that operators write, and the part that each game gets.
namespace Skelder {

// Reads the settings of the file `path` as compact JSON. Throws ContentError if one of them is wrong.
std::string CheckSettings(const std::string& path, const std::string& text);

// Returns what a game says of itself, by name; "" if it doesn't say that.
using GameParameters = std::function<std::string(const std::string& name)>;

// The answer to one game. For a test with several groups, each player is always in the same group. If a
// player has left a test, the answer leaves that test out, because naming it would invite the player back.
nlohmann::json SettingsFor(nlohmann::json settings, const GameParameters& game);

}  // namespace Skelder
