#pragma once

#include <string>

#include "core/BiomeMap.h"
#include "core/CharactersConfigObject.h"

// The switches that decide how a character sounds: the ground on which it walks, and the kind of character.
namespace Skelder {

namespace SoundGroupBiomeType {
enum class State : int16_t { Bush, Concrete, Dirt, Grass, Ice, Snow, Water, Wood };
constexpr auto EnumTable(State) {
  using enum State;
  return EnumNames<State>({{"Bush", Bush},
                           {"Concrete", Concrete},
                           {"Dirt", Dirt},
                           {"Grass", Grass},
                           {"Ice", Ice},
                           {"Snow", Snow},
                           {"Water", Water},
                           {"Wood", Wood}});
}
inline std::string AsString() {
  return "Surface_Material";
}
inline std::string AsString(State state) {
  return std::string(NameOf(state));
}
// Returns the sounds of steps on this kind of ground.
inline State ConvertBiomeTypeToSoundBiomeState(BiomeType biome) {
  switch (biome) {
    case BiomeType::Water:
      return State::Water;
    case BiomeType::Ice:
      return State::Ice;
    case BiomeType::Snow:
      return State::Snow;
    case BiomeType::Cave:
    case BiomeType::GrassSavannah:
      return State::Dirt;
    case BiomeType::Wood:
      return State::Wood;
    case BiomeType::Rock:
      return State::Concrete;
    case BiomeType::BushDefault:
    case BiomeType::BushSavannah:
    case BiomeType::BushJungle:
      return State::Bush;
    default:
      return State::Grass;
  }
}
}  // namespace SoundGroupBiomeType

namespace SoundGroupCharacterType {
using State = SoundGroupCharacterState;
inline std::string AsString() {
  return "Character_Type";
}
// Heavy characters have the same sounds as light ones.
inline std::string AsString(State state) {
  return std::string(NameOf(state == State::Heavy ? State::Light : state));
}
}  // namespace SoundGroupCharacterType

}  // namespace Skelder
