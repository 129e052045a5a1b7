/*
 * Scales a character's health and damage by compound growth per level and leaves its speed
 * unscaled.
 */
#include "screens/characters/CharacterNumbers.h"

#include <cmath>

#include "core/CharactersConfigObject.h"
#include "engine/Numbers.h"

namespace Skelder {

int32_t AtLevel(int32_t value, int32_t level) {
  constexpr double step = 1.15;
  // At level 1 the power is 0 and the value stays as it is; at level 0, 1000 becomes 870.
  return RoundHalfEven(value * std::pow(step, level - 1));
}

CharacterNumbers NumbersOf(const CharacterObject& character, int32_t level) {
  CharacterNumbers numbers{AtLevel(character.MaxHealth, level), RoundHalfEven(character.Speed * 10), {}};
  // Stops at the shorter list, so places without a weapon keep 0.
  for (size_t i = 0; i < numbers.Damage.size() && i < character.Weapons.size(); i++)
    numbers.Damage[i] = AtLevel(character.Weapons[i]->GetDamageFromRarity(SkillRarity::Unique), level);
  return numbers;
}

}  // namespace Skelder
