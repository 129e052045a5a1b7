#pragma once

#include <string_view>

namespace Skelder {

struct CharacterObject;
struct CharactersConfigObject;

// Returns the character of a player in the match, or null if this version of the game doesn't know it. Also
// finds characters that aren't released, because the server may allow cheats although this device doesn't.
const CharacterObject* ShownCharacter(const CharactersConfigObject& characters, std::string_view key);

}  // namespace Skelder
