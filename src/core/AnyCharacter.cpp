/*
 * Searches the stored list directly, so the EnabledInRetail filter doesn't apply;
 * GetCharacterByKey then adds the NpcObjects or returns null.
 */
#include "core/AnyCharacter.h"

#include <algorithm>

#include "core/CharactersConfigObject.h"

namespace Skelder {

const CharacterObject* AnyCharacter(const CharactersConfigObject& characters, std::string_view key) {
  const auto& all = characters.CharacterObjectsData;
  const auto found = std::ranges::find_if(all, [&](const auto& data) { return data.Char->Key == key; });
  return found != all.end() ? found->Char.Get() : characters.GetCharacterByKey(key);
}

}  // namespace Skelder
