#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/SoundTypes.h"
#include "core/StoredDictionary.h"
#include "skills/SkillProfile.h"

namespace Skelder {

// One kind of weapon, special, consumable or potion, as designers define it: a file in content/skills/.
struct SkillObject {
  static constexpr std::string_view Folder = "skills";

  // A list with one value for each offered rarity. When it stops early, its last value holds for the stronger
  // ones.
  template <class T>
  using ValuesByRarity = StoredDictionary<NetworkDataType, std::vector<T>>;

  std::string Name;                               // as the screens show it
  std::vector<std::string> Sprite;                // pictures, parallel to Rarity
  std::vector<std::string> MaterialTexture;       // of the model, parallel to Rarity
  std::string ModelTemplate;                      // in hand and on the ground
  std::string UniqueModelTemplate;                // for Unique; may be empty
  std::vector<int32_t> tiers;                     // damage above which a shot looks stronger, highest first
  std::vector<std::string> MuzzleParticleSystem;  // parallel to tiers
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
  std::vector<NetworkDataType> DisplayableActiveAttributes;  // of a special, in the order of the screen

  // How every skill enters a match. None for a rarity that isn't offered.
  std::optional<SkillProfile> GetSkillProfile(SkillRarity rarity) const;

  bool HasRarity(SkillRarity rarity) const;
  // "" where there is nothing.
  std::string GetSpriteRarity(SkillRarity rarity) const;
  std::string GetTextureFromRarity(SkillRarity rarity) const;
  const std::string& GetPrefabFromRarity(SkillRarity rarity) const;
  int32_t GetTierFromDamage(int32_t damage) const;  // -1 below all of them
  std::string GetMuzzleFromDamage(int32_t damage) const;
  SoundEvent GetSoundEvent(SoundType type) const { return Sounds.GetSoundEvent(type); }
  // For display; 0 for a key without a value. Throws std::invalid_argument for a rarity that isn't offered.
  float GetNetworkDataValue(NetworkDataType key, SkillRarity rarity) const;

  // Numbers are written together under "Values", a number or a list by rarity; each lands with the type in
  // which the match reads its key.
  void ReadFrom(const JsonValue& json);
  // Pictures, models and sounds without a name are named after the file.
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
  // Where the values of a rarity stand in the lists; Rarity.size() when it isn't offered.
  size_t PositionOf(SkillRarity rarity) const;
  void ReadValue(const std::string& key, const JsonValue& json);
};

// How the screens write an attribute.
enum class SkillAttributeUnit : int32_t { None, Milliseconds, Seconds, Percentage, Degrees };
constexpr auto EnumTable(SkillAttributeUnit) {
  return EnumNames<SkillAttributeUnit>({{"None", SkillAttributeUnit::None},
                                        {"Milliseconds", SkillAttributeUnit::Milliseconds},
                                        {"Seconds", SkillAttributeUnit::Seconds},
                                        {"Percentage", SkillAttributeUnit::Percentage},
                                        {"Degrees", SkillAttributeUnit::Degrees}});
}

struct SkillAttributeMetadata {
  std::string Sprite;
  std::string LocalizationKey;  // empty: the attribute's own name is shown
  SkillAttributeUnit Unit = SkillAttributeUnit::None;
  static constexpr auto Fields = FieldList(Field("Sprite", &SkillAttributeMetadata::Sprite),
                                           Field("LocalizationKey", &SkillAttributeMetadata::LocalizationKey),
                                           Field("Unit", &SkillAttributeMetadata::Unit));
};

namespace SkillAttributeUnitExtension {
// The text after the value, and whether the screen writes it smaller.
std::pair<std::string, bool> UnitToString(SkillAttributeUnit unit);
}  // namespace SkillAttributeUnitExtension

namespace SkillAttributeMetadataExtension {
// At most two decimals; milliseconds become seconds.
std::string Value(const SkillAttributeMetadata& metadata, float value);
}  // namespace SkillAttributeMetadataExtension

}  // namespace Skelder
