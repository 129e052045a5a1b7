#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/SoundTypes.h"
#include "core/StoredDictionary.h"
#include "engine/Asset.h"
#include "engine/Names.h"
#include "engine/Random.h"
#include "skills/SkillBehaviours.h"
#include "skills/SkillObject.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// The animals that bots can play.
enum class CharacterEnum : int32_t {
  None = 0,
  Fox = 1,
  Turtle = 2,
  Gorilla = 3,
  Shark = 4,
  Chameleon = 5,
  Giraffe = 6,
  Kangaroo = 7,
  Lion = 8,
  Panda = 9,
  Penguin = 10,
  Salamander = 11,
};
// Each is named by the file in content/characters/, as everywhere in the content.
constexpr auto EnumTable(CharacterEnum) {
  using enum CharacterEnum;
  return EnumNames<CharacterEnum>({{"cat", Fox},
                                   {"turtle", Turtle},
                                   {"gorilla", Gorilla},
                                   {"shark", Shark},
                                   {"chameleon", Chameleon},
                                   {"giraffe", Giraffe},
                                   {"kangaroo", Kangaroo},
                                   {"lion", Lion},
                                   {"panda", Panda},
                                   {"penguin", Penguin},
                                   {"salamander", Salamander}});
}

namespace CharacterExtension {
// Returns the id by which profiles, backend and content know a character. For any other value, logs an error
// and returns "".
std::string ToCharacterId(CharacterEnum character);
}  // namespace CharacterExtension

// Which voices of the sound engine a character uses.
enum class SoundGroupCharacterState : int16_t { Heavy, Light, Shark };
constexpr auto EnumTable(SoundGroupCharacterState) {
  using enum SoundGroupCharacterState;
  return EnumNames<SoundGroupCharacterState>({{"Heavy", Heavy}, {"Light", Light}, {"Shark", Shark}});
}

struct InitialSkill {
  Asset<SkillObject> Skill;
  SkillRarity Rarity = SkillRarity::None;
  static constexpr auto Fields =
      FieldList(Field("Skill", &InitialSkill::Skill), Field("Rarity", &InitialSkill::Rarity));
};

using SkillSubDescriptionDictionary = StoredDictionary<SkillSubCategory, std::string>;

// A character, playable or not. Each is a file in content/characters/, and the file's name is its key.
struct CharacterObject {
  static constexpr std::string_view Folder = "characters";

  std::string Key;

  // The character's numbers in a match. The code that creates a player sets them on its components before
  // these wake, so the object templates don't contain them.
  int32_t MaxHealth = 0;
  int32_t MaxShield = 0;
  float Speed = 4.2f, LakeSpeed = 2;  // units per second
  bool IgnoreKnockBack = false;
  SkillSubCategory Special = SkillSubCategory::None;
  std::vector<InitialSkill> InitialSkills;  // what it holds at the start of a match beside its special
  // The weapons for the three weapon slots. Guards also have a spear, which can replace the second one.
  std::vector<std::shared_ptr<const BaseSkillBehaviour>> Weapons;
  std::vector<SkillCategory> SlotCategories;  // what each of the eight slots accepts

  // For the screens. Texts, pictures and sounds are named after the key, unless the file names others.
  TextKey Name, SubName, Description, ActiveName, ActiveDesc, PassiveName, PassiveDesc;
  TextKey CharacterType;
  int32_t LifeStars = 0, SpeedStars = 0;
  PictureName charIcon, charPhoto, PassiveIcon;
  float DefaultScale = 1;
  SoundGroupCharacterState characterType = SoundGroupCharacterState::Light;
  SoundEventDictionary Sounds;

  TemplateOf<> ControllerPrefab, RendererPrefab;  // the player in the match, and its looks
  SkillSubDescriptionDictionary DropOnDie;

  SoundEvent GetSoundEvent(SoundType type) const { return Sounds.GetSoundEvent(type); }

  void ReadFrom(const JsonValue& json);
  void AfterLoad(const std::string& name);

  static constexpr auto Fields = FieldList(
      Field("MaxHealth", &CharacterObject::MaxHealth), Field("MaxShield", &CharacterObject::MaxShield),
      Field("Speed", &CharacterObject::Speed), Field("LakeSpeed", &CharacterObject::LakeSpeed),
      Field("IgnoreKnockBack", &CharacterObject::IgnoreKnockBack),
      Field("Special", &CharacterObject::Special), Field("InitialSkills", &CharacterObject::InitialSkills),
      Field("Name", &CharacterObject::Name), Field("SubName", &CharacterObject::SubName),
      Field("Description", &CharacterObject::Description), Field("ActiveName", &CharacterObject::ActiveName),
      Field("ActiveDesc", &CharacterObject::ActiveDesc), Field("PassiveName", &CharacterObject::PassiveName),
      Field("PassiveDesc", &CharacterObject::PassiveDesc),
      Field("CharacterType", &CharacterObject::CharacterType),
      Field("LifeStars", &CharacterObject::LifeStars), Field("SpeedStars", &CharacterObject::SpeedStars),
      Field("Icon", &CharacterObject::charIcon), Field("Photo", &CharacterObject::charPhoto),
      Field("PassiveIcon", &CharacterObject::PassiveIcon),
      Field("DefaultScale", &CharacterObject::DefaultScale), Field("Voice", &CharacterObject::characterType),
      Field("Sounds", &CharacterObject::Sounds),
      Field("ControllerPrefab", &CharacterObject::ControllerPrefab),
      Field("RendererPrefab", &CharacterObject::RendererPrefab),
      Field("DropOnDie", &CharacterObject::DropOnDie));
};

struct CharacterObjectData {
  Asset<CharacterObject> Char;
  bool EnabledInRetail = true;
  static constexpr auto Fields = FieldList(Field("Char", &CharacterObjectData::Char),
                                           Field("EnabledInRetail", &CharacterObjectData::EnabledInRetail));
};

struct CharactersConfigObject {
  std::vector<CharacterObjectData> CharacterObjectsData;
  std::vector<Asset<CharacterObject>> NpcObjects;  // guards and other characters that players can't choose
  // From the server's settings: players can also choose characters that aren't released.
  bool CheatsEnabled = false;

  std::vector<const CharacterObject*> CharacterObjects() const;  // those that players can choose
  // Returns null if there is none. Also finds characters that players can't choose.
  const CharacterObject* GetCharacterByKey(std::string_view key) const;
  std::string GetCharIcon(std::string_view key) const;
  const CharacterObject& GetRandomCharacter(Random& random) const;
  bool IsEnabled(std::string_view key) const;

  static constexpr auto Fields =
      FieldList(Field("CharacterObjectsData", &CharactersConfigObject::CharacterObjectsData),
                Field("NpcObjects", &CharactersConfigObject::NpcObjects));
};

}  // namespace Skelder
