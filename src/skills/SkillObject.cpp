/*
 * Loads a skill from JSON and answers questions about it for a given rarity. ReadFrom fills the
 * members and sorts the numbers into one dictionary per type; AfterLoad then needs the finished
 * Rarity list to add default names. Most lookups turn the rarity into a position with PositionOf
 * and use it as an index into the lists. If a list is too short, numbers repeat their last entry,
 * while texts come back empty. The functions at the end format attributes for the screens.
 */
#include "skills/SkillObject.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "engine/Asset.h"

namespace Skelder {

namespace {

// True for keys that are fields of SkillObject, or that the profile sets itself.
bool IsOwnField(NetworkDataType key) {
  using enum NetworkDataType;
  // ReadValue refuses these keys. GetSkillProfile writes the dictionaries after the members, so a
  // number stored under Category, for example, would replace the real category.
  return key == Category || key == SubCategory || key == Rarity || key == IsCancellable || key == DropOnDie ||
         key == OverrideInventory || key == NextAvailableTick;
}

// Returns the type in which the match reads this key of this skill.
AttributeType TypeFor(NetworkDataType key, const SkillObject& skill) {
  if (IsOwnField(key)) return AttributeType::Unread;
  if (TypeOf(key) == AttributeType::Unread) return AttributeType::Float;  // only items and screens use it
  if (TypeOf(key) != AttributeType::Several) return TypeOf(key);
  // The type of these keys depends on the skill: Angle is a float for BombRoll and a short
  // otherwise, and the other keys are short only for WideRange. Category and SubCategory must
  // therefore be read before.
  bool isShort = key == NetworkDataType::Angle ? skill.Category != SkillCategory::BombRoll
                                               : skill.SubCategory == SkillSubCategory::WideRange;
  return isShort ? AttributeType::Short : AttributeType::Float;
}

template <class T>
void Read(const JsonValue& json, size_t rarities, std::vector<T>& values) {
  // A single value becomes a list of one, which ValueAt then uses for every rarity.
  if (!json.IsArray()) return (void)(values = {ReadJson<T>(json)});
  // A skill with three rarities accepts one to three values. An empty list would make ValueAt
  // throw later.
  if (json.Size() == 0 || json.Size() > rarities)
    json.Fail("a value, or a list with at most one for each of the " + std::to_string(rarities) +
              " rarities");
  values = ReadJson<std::vector<T>>(json);
}

template <class Name>
std::string TextAt(const std::vector<Name>& texts, size_t position) {
  return position < texts.size() ? texts[position] : "";
}

// Returns the value for the rarity at this position. If the list is shorter, its last value is used.
template <class T>
T ValueAt(const std::vector<T>& values, size_t position) {
  if (values.empty()) throw std::invalid_argument("a skill has an attribute without values");
  // For three rarities, {10, 20} gives 10, 20 and 20.
  return values[std::min(position, values.size() - 1)];
}

}  // namespace

void SkillObject::ReadFrom(const JsonValue& json) {
  // Must run first, so that the keys read below can replace what it puts into the object.
  ReadLike(json, *this);
  std::optional<JsonValue> values;
  json.ForEachMember([&](const std::string& key, const JsonValue& member) {
    if (key == "Values") {
      values = member;
    } else if (key != "Like" && !JsonDetail::ReadField(*this, key, member)) {
      JsonDetail::FailUnknownKey(json, key, JsonDetail::KnownKeys<SkillObject>() + ", Values, Like");
    }
  });
  if (values)  // must come last, because the types depend on the other fields
    values->ForEachMember([&](const std::string& key, const JsonValue& value) { ReadValue(key, value); });
}

void SkillObject::AfterLoad(const std::string& name) {
  // "a/bow" gives "bow". Without a slash, npos + 1 wraps around to 0 and the whole name is kept.
  std::string base = name.substr(name.find_last_of('/') + 1);
  if (ModelTemplate.empty() && Category != SkillCategory::Special) ModelTemplate = "models/" + base;
  // Tested before the loop, because the loop fills these lists. A test inside it would stop after
  // the first rarity.
  bool named = !Sprite.empty(), textured = !MaterialTexture.empty();
  for (SkillRarity rarity : Rarity) {
    // None gives the plain "rarity" texture, and the others add their name after an underscore.
    std::string suffix = rarity == SkillRarity::None ? "" : "_" + std::string(NameOf(rarity));
    if (!named) Sprite.push_back("skill_" + base);  // the picture's outline shows the rarity
    if (!textured) MaterialTexture.push_back("rarity" + suffix);
  }
  Sounds.NameMissing(SoundType::SkillPickup, SoundType::SkillActivateWaterUnique, base);
}

void SkillObject::ReadValue(const std::string& name, const JsonValue& json) {
  auto key = EnumByName<NetworkDataType>(name);
  // An unknown name counts as Unread, so it fails in the same way as a key that skills can't have.
  switch (key ? TypeFor(*key, *this) : AttributeType::Unread) {
    case AttributeType::Float:
      return Read(json, Rarity.size(), FloatValues[*key]);
    case AttributeType::Short:
      return Read(json, Rarity.size(), ShortValues[*key]);
    case AttributeType::Byte:
      return Read(json, Rarity.size(), ByteValues[*key]);
    case AttributeType::Bool:
      return Read(json, Rarity.size(), BoolValues[*key]);
    default:
      json.Fail("an attribute that a skill can have, not \"" + name + "\"");
  }
}

std::optional<SkillProfile> SkillObject::GetSkillProfile(SkillRarity rarity) const {
  size_t position = PositionOf(rarity);
  if (position == Rarity.size()) return std::nullopt;
  NetworkData data;
  data.Set<NetworkDataType::IsCancellable>(IsCancellable);
  data.Set<NetworkDataType::Category>(static_cast<uint8_t>(Category));
  data.Set<NetworkDataType::SubCategory>(static_cast<uint8_t>(SubCategory));
  data.Set<NetworkDataType::Rarity>(static_cast<uint8_t>(rarity));
  data.Set<NetworkDataType::DropOnDie>(DropOnDie);
  data.Set<NetworkDataType::OverrideInventory>(OverrideInventory);
  // T decides the type under which the profile stores the value, so each dictionary must keep the
  // type that the match reads.
  auto add = [&]<class T>(const ValuesByRarity<T>& dictionary) {
    for (const auto& [key, values] : dictionary) data.Set<T>(ValueAt(values, position), key);
  };
  add(FloatValues);
  add(IntegerValues);
  add(ShortValues);
  add(ByteValues);
  add(BoolValues);
  return SkillProfile(std::move(data));
}

size_t SkillObject::PositionOf(SkillRarity rarity) const {
  // With {Common, Rare}, Rare gives 1, and Epic gives 2, the size of the list. If a rarity is
  // listed twice, the first one counts.
  return static_cast<size_t>(std::ranges::find(Rarity, rarity) - Rarity.begin());
}
bool SkillObject::HasRarity(SkillRarity rarity) const {
  return PositionOf(rarity) < Rarity.size();
}

std::string SkillObject::GetSpriteRarity(SkillRarity rarity) const {
  return TextAt(Sprite, PositionOf(rarity));
}

std::string SkillObject::GetTextureFromRarity(SkillRarity rarity) const {
  return TextAt(MaterialTexture, PositionOf(rarity));
}

const std::string& SkillObject::GetPrefabFromRarity(SkillRarity rarity) const {
  // A Unique skill without a model of its own uses the ordinary one.
  return rarity == SkillRarity::Unique && !UniqueModelTemplate.empty() ? UniqueModelTemplate : ModelTemplate;
}

int32_t SkillObject::GetTierFromDamage(int32_t damage) const {
  // Finds the first threshold below the damage, so the order from high to low matters. With {500,
  // 300}, 600 gives 0 and 400 gives 1. Exactly 300 gives -1, because the damage must exceed the
  // threshold.
  auto found = std::ranges::find_if(tiers, [&](int32_t threshold) { return threshold < damage; });
  return found == tiers.end() ? -1 : static_cast<int32_t>(found - tiers.begin());
}

std::string SkillObject::GetMuzzleFromDamage(int32_t damage) const {
  int32_t tier = GetTierFromDamage(damage);
  // A tier without an entry in MuzzleParticleSystem also gives an empty name.
  return tier < 0 ? "" : TextAt(MuzzleParticleSystem, static_cast<size_t>(tier));
}

float SkillObject::GetNetworkDataValue(NetworkDataType key, SkillRarity rarity) const {
  size_t position = PositionOf(rarity);
  if (position == Rarity.size())
    throw std::invalid_argument(Name + " does not exist as " + std::string(NameOf(rarity)));
  if (const auto* values = FloatValues.Find(key)) return ValueAt(*values, position);
  if (const auto* values = IntegerValues.Find(key)) return static_cast<float>(ValueAt(*values, position));
  if (const auto* values = ShortValues.Find(key)) return ValueAt(*values, position);
  if (const auto* values = ByteValues.Find(key)) return ValueAt(*values, position);
  // False becomes -1, so that it differs from the 0 for a key without a value.
  if (const auto* values = BoolValues.Find(key)) return ValueAt(*values, position) ? 1.f : -1.f;
  return 0;
}

std::pair<std::string, bool> SkillAttributeUnitExtension::UnitToString(SkillAttributeUnit unit) {
  switch (unit) {
    // Both share "s", because Value divides milliseconds by 1000 before they are shown.
    case SkillAttributeUnit::Milliseconds:
    case SkillAttributeUnit::Seconds:
      return {"s", true};
    case SkillAttributeUnit::Percentage:
      return {"%", false};
    case SkillAttributeUnit::Degrees:
      return {"°", false};
    default:
      return {"", false};
  }
}

std::string SkillAttributeMetadataExtension::Value(const SkillAttributeMetadata& metadata, float value) {
  if (metadata.Unit == SkillAttributeUnit::Milliseconds) value /= 1000;
  char text[64];
  // The buffer has room for the largest float, which has 39 digits before the point.
  std::snprintf(text, sizeof text, "%.2f", static_cast<double>(value));
  std::string result = text;
  // "1.50" becomes "1.5". "100.00" becomes "100.", where the point protects the zeros before it,
  // and the next line removes the point.
  result.erase(result.find_last_not_of('0') + 1);
  if (result.ends_with('.')) result.pop_back();
  // A tiny negative value such as -0.001 is printed as "-0.00" and would otherwise be shown as
  // "-0".
  return result == "-0" ? "0" : result;
}

}  // namespace Skelder
