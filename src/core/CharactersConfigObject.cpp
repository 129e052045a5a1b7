/*
 * Turns a character's JSON into a complete CharacterObject, and answers which characters exist and
 * can be chosen. ReadFrom takes the values from the file; AfterLoad needs them to fill the gaps
 * and check the initial skills. The queries build on CharacterObjects, so their results change
 * with CheatsEnabled.
 */
#include "core/CharactersConfigObject.h"

#include <algorithm>
#include <stdexcept>

#include "core/CollectionExtensions.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

namespace Skelder {

std::string CharacterExtension::ToCharacterId(CharacterEnum character) {
  std::string id(NameOf(character));
  // None isn't in the name table, so it ends here too.
  if (id.empty()) LogError("There's no character id for " + std::to_string(static_cast<int32_t>(character)));
  return id;
}

void CharacterObject::ReadFrom(const JsonValue& json) {
  // Comes first, so that the members read below replace what it has set.
  ReadLike(json, *this);
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "Weapons") {
      if (!value.IsArray() || value.Size() > 4)
        value.Fail("a list of three weapons, and for a guard its spear");
      // The file's list replaces weapons that are already there, instead of adding to them.
      Weapons.clear();
      for (size_t i = 0; i < value.Size(); i++) Weapons.push_back(ReadSkillBehaviour(value.At(i)));
    } else if (key != "Like" && !JsonDetail::ReadField(*this, key, value)) {
      JsonDetail::FailUnknownKey(json, key, JsonDetail::KnownKeys<CharacterObject>() + ", Weapons, Like");
    }
  });
}

void CharacterObject::AfterLoad(const std::string& name) {
  // Must be set first, since the default names below are built from it.
  Key = name;
  // One to five stars; characters with average health get three.
  if (LifeStars == 0) LifeStars = std::clamp(RoundHalfEven(static_cast<float>(MaxHealth - 850) / 250), 1, 5);
  // A speed of 4.2 gives 0.6 / 0.2 = 3 stars; a speed of 5 would give 7, which is cut to 5.
  if (SpeedStars == 0) SpeedStars = std::clamp(RoundHalfEven((Speed - 3.6f) / 0.2f), 1, 5);
  // Fills only what the file left empty. For the key "lion", Description becomes "char_lion_desc".
  auto nameAfterKey = [&](std::string& field, const std::string& prefix, const std::string& suffix) {
    if (field.empty()) field = prefix + Key + suffix;
  };
  nameAfterKey(Name, "char_", "");
  nameAfterKey(Description, "char_", "_desc");
  nameAfterKey(ActiveName, "char_", "_active");
  nameAfterKey(ActiveDesc, "char_", "_active_desc");
  nameAfterKey(PassiveName, "char_", "_passive");
  nameAfterKey(PassiveDesc, "char_", "_passive_desc");
  nameAfterKey(charIcon, "char_", "");
  nameAfterKey(charPhoto, "char_", "_photo");
  nameAfterKey(PassiveIcon, "char_", "_passive");
  nameAfterKey(ControllerPrefab, "characters/", "");
  nameAfterKey(RendererPrefab, "renderers/", "");
  Sounds.NameMissing(SoundType::CharacterPassiveSkill, SoundType::CharacterVOPassive, Key);

  // The position is the slot's number: 0 is the special, 1 to 3 are weapons, 4 and 5 consumables,
  // 6 and 7 potions.
  SlotCategories = {SkillCategory::Special};
  // A fourth weapon gets no slot of its own, and a missing one leaves its slot at None.
  for (size_t i = 0; i < 3; i++)
    SlotCategories.push_back(i < Weapons.size() ? Weapons[i]->Category() : SkillCategory::None);
  for (auto category : {SkillCategory::Consumable, SkillCategory::Potion})
    SlotCategories.insert(SlotCategories.end(), 2, category);
  // Needs the finished SlotCategories. Special is refused by its own test, because slot 0 would
  // otherwise let it pass.
  for (const InitialSkill& skill : InitialSkills)
    if (!skill.Skill || !skill.Skill->HasRarity(skill.Rarity) ||
        skill.Skill->Category == SkillCategory::Special ||
        std::ranges::count(SlotCategories, skill.Skill->Category) == 0)
      throw ContentError(
          "characters/" + Key +
          ".json: InitialSkills: expected weapons, potions or consumables that the character can hold, "
          "with a rarity in which each exists");
}

std::vector<const CharacterObject*> CharactersConfigObject::CharacterObjects() const {
  std::vector<const CharacterObject*> playable;
  for (const CharacterObjectData& data : CharacterObjectsData)
    if (data.EnabledInRetail || CheatsEnabled) playable.push_back(data.Char.Get());
  return playable;
}

const CharacterObject* CharactersConfigObject::GetCharacterByKey(std::string_view key) const {
  // Without cheats this loop misses unreleased characters; AnyCharacter finds those as well.
  for (const CharacterObject* character : CharacterObjects())
    if (character->Key == key) return character;
  for (const auto& character : NpcObjects)
    if (character->Key == key) return character.Get();
  return nullptr;
}

std::string CharactersConfigObject::GetCharIcon(std::string_view key) const {
  // IsEnabled ensures that the pointer isn't null, as both search CharacterObjects. A key that is
  // only in NpcObjects gives "".
  return IsEnabled(key) ? GetCharacterByKey(key)->charIcon : "";
}

const CharacterObject& CharactersConfigObject::GetRandomCharacter(Random& random) const {
  auto playable = CharacterObjects();
  // For an empty list RandomOf would return a null pointer, which the last line would dereference.
  if (playable.empty()) throw std::logic_error("there is no playable character to draw from");
  return *CollectionExtensions::RandomOf(random, playable);
}

bool CharactersConfigObject::IsEnabled(std::string_view key) const {
  return std::ranges::any_of(CharacterObjects(),
                             [&](const CharacterObject* character) { return character->Key == key; });
}

}  // namespace Skelder
