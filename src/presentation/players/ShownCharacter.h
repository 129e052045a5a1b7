#pragma once

#include <string_view>

namespace Skelder {

struct CharacterObject;
struct CharactersConfigObject;

// The character that somebody in the match plays, null when this version of the game doesn't know it. Includes
// those that aren't released: a server that allows cheats has them, whatever this device allows.
const CharacterObject* ShownCharacter(const CharactersConfigObject& characters, std::string_view key);

}  // namespace Skelder
