#pragma once

#include <functional>
#include <nlohmann/json.hpp>
#include <string>

// The settings that operators write, and what each game is told of them.
namespace Skelder {

// The settings of the file `path` as compact JSON. Throws ContentError when one of them is wrong.
std::string CheckSettings(const std::string& path, const std::string& text);

// What a game says of itself, by name; "" for what it doesn't say.
using GameParameters = std::function<std::string(const std::string& name)>;

// The answer to one game. A test with several groups puts each player into one of them, always the same. A
// player who has left a test is not told of it again, which would be an invitation to come back.
nlohmann::json SettingsFor(nlohmann::json settings, const GameParameters& game);

}  // namespace Skelder
