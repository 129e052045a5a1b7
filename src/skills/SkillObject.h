#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/SoundTypes.h"
#include "core/StoredDictionary.h"
#include "engine/Names.h"
#include "skills/SkillProfile.h"

namespace Skelder {

// A kind of weapon, special, consumable or potion. Each is a file in content/skills/.
struct SkillObject {
  static constexpr std::string_view Folder = "skills";

  // A list with one value for each rarity in which the skill exists. If it is shorter, its last value also
  // applies to the higher rarities.
  template <class T>
  using ValuesByRarity = StoredDictionary<NetworkDataType, std::vector<T>>;

  std::string Name;                          // the name on the screens
  std::vector<PictureName> Sprite;           // one for each entry of Rarity
  std::vector<PictureName> MaterialTexture;  // one texture of the model for each entry of Rarity
  TemplateOf<> ModelTemplate;                // the model in the player's hands and on the ground
  TemplateOf<> UniqueModelTemplate;          // for the rarity Unique; may be empty
  std::vector<int32_t> tiers;                // damage from which a shot looks stronger, the highest first
  std::vector<TemplateOf<>> MuzzleParticleSystem;  // one for each entry of tiers
  SkillCategory Category = SkillCategory::None;
  SkillSubCategory SubCategory = SkillSubCategory::None;
  bool DropOnDie = false;
  bool OverrideInventory = false;
  bool IsCancellable = false;
  std::vector<SkillRarity> Rarity;
  ValuesByRarity<float> FloatValues;
  ValuesByRarity<int32_t> IntegerValues;
  ValuesByRarity<int16_t> ShortValues;
  ValuesByRarity<uint8_t> ByteValues;
  ValuesByRarity<bool> BoolValues;
  SoundEventDictionary Sounds;
  // Attributes of a special in the order in which the screen shows them
  std::vector<NetworkDataType> DisplayableActiveAttributes;

  // Returns the skill as it is used in a match, or nothing if it doesn't exist in this rarity.
  std::optional<SkillProfile> GetSkillProfile(SkillRarity rarity) const;

  bool HasRarity(SkillRarity rarity) const;
  // Returns "" if there is none.
  std::string GetSpriteRarity(SkillRarity rarity) const;
  std::string GetTextureFromRarity(SkillRarity rarity) const;
  const std::string& GetPrefabFromRarity(SkillRarity rarity) const;
  int32_t GetTierFromDamage(int32_t damage) const;  // Returns -1 if the damage is below all tiers.
  std::string GetMuzzleFromDamage(int32_t damage) const;
  SoundEvent GetSoundEvent(SoundType type) const { return Sounds.GetSoundEvent(type); }
  // For the screens. Returns 0 if the key has no value. Throws std::invalid_argument if the skill doesn't
  // exist in this rarity.
  float GetNetworkDataValue(NetworkDataType key, SkillRarity rarity) const;

  // Reads all numbers from "Values": each is a number, or a list with a number for each rarity. They are
  // stored in the type in which the match reads them.
  void ReadFrom(const JsonValue& json);
  // Pictures, models and sounds that have no name get one from the name of the file.
  void AfterLoad(const std::string& name);

  static constexpr auto Fields = FieldList(
      Field("Name", &SkillObject::Name), Field("Sprite", &SkillObject::Sprite),
      Field("MaterialTexture", &SkillObject::MaterialTexture),
      Field("ModelTemplate", &SkillObject::ModelTemplate),
      Field("UniqueModelTemplate", &SkillObject::UniqueModelTemplate), Field("Tiers", &SkillObject::tiers),
      Field("MuzzleParticleSystem", &SkillObject::MuzzleParticleSystem),
      Field("Category", &SkillObject::Category), Field("SubCategory", &SkillObject::SubCategory),
      Field("DropOnDie", &SkillObject::DropOnDie),
      Field("OverrideInventory", &SkillObject::OverrideInventory),
      Field("IsCancellable", &SkillObject::IsCancellable), Field("Rarity", &SkillObject::Rarity),
      Field("Sounds", &SkillObject::Sounds),
      Field("DisplayableActiveAttributes", &SkillObject::DisplayableActiveAttributes));

private:
  // Returns the index for this rarity in the lists, or Rarity.size() if the skill doesn't exist in it.
  size_t PositionOf(SkillRarity rarity) const;
  void ReadValue(const std::string& key, const JsonValue& json);
};

// The unit in which the screens show an attribute.
enum class SkillAttributeUnit : int32_t { None, Milliseconds, Seconds, Percentage, Degrees };
constexpr auto EnumTable(SkillAttributeUnit) {
  return EnumNames<SkillAttributeUnit>({{"None", SkillAttributeUnit::None},
                                        {"Milliseconds", SkillAttributeUnit::Milliseconds},
                                        {"Seconds", SkillAttributeUnit::Seconds},
                                        {"Percentage", SkillAttributeUnit::Percentage},
                                        {"Degrees", SkillAttributeUnit::Degrees}});
}

struct SkillAttributeMetadata {
  PictureName Sprite;
  TextKey LocalizationKey;  // if empty, the name of the attribute is shown
  SkillAttributeUnit Unit = SkillAttributeUnit::None;
  static constexpr auto Fields = FieldList(Field("Sprite", &SkillAttributeMetadata::Sprite),
                                           Field("LocalizationKey", &SkillAttributeMetadata::LocalizationKey),
                                           Field("Unit", &SkillAttributeMetadata::Unit));
};

namespace SkillAttributeUnitExtension {
// The text after the value, and whether it is written in a smaller font.
std::pair<std::string, bool> UnitToString(SkillAttributeUnit unit);
}  // namespace SkillAttributeUnitExtension

namespace SkillAttributeMetadataExtension {
// Has at most two decimals. Milliseconds are shown as seconds.
std::string Value(const SkillAttributeMetadata& metadata, float value);
}  // namespace SkillAttributeMetadataExtension

}  // namespace Skelder
