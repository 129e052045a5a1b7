#pragma once

#include <array>
#include <cstdint>

namespace Skelder {

struct CharacterObject;

// The numbers of a character at a stored level. The values in the character's file are those of level 1,
// which is the second level.
struct CharacterNumbers {
  int32_t Health = 0;
  int32_t Speed = 0;  // is the same at all levels
  std::array<int32_t, 3> Damage{};
};
CharacterNumbers NumbersOf(const CharacterObject& character, int32_t level);

// Each level adds 15 percent.
int32_t AtLevel(int32_t value, int32_t level);

}  // namespace Skelder
