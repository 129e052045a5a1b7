#pragma once

#include <string_view>

namespace Skelder {

struct CharacterObject;
struct CharactersConfigObject;

// Returns the character of a player or bot in a match, or null if this version of the game doesn't know it.
// Also finds characters that players can't choose: the server may allow cheats although this device doesn't,
// and the lesson needs its lion.
const CharacterObject* AnyCharacter(const CharactersConfigObject& characters, std::string_view key);

}  // namespace Skelder
