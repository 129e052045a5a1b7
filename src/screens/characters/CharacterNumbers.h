#pragma once

#include <array>
#include <cstdint>

namespace Skelder {

struct CharacterObject;

// What the characters' screen tells about a character at a stored level. Level 1, the second one, is what its
// file says; a character that the player lacks is shown with that.
struct CharacterNumbers {
  int32_t Health = 0;
  int32_t Speed = 0;  // the same at every level
  std::array<int32_t, 3> Damage{};
};
CharacterNumbers NumbersOf(const CharacterObject& character, int32_t level);

// Each level adds 15 percent.
int32_t AtLevel(int32_t value, int32_t level);

}  // namespace Skelder
