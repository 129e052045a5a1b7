#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "net/NetworkData.h"
#include "skills/SkillTypes.h"

namespace Skelder {

enum class BonusType : int32_t { Short, Byte, Float };
constexpr auto EnumTable(BonusType) {
  return EnumNames<BonusType>(
      {{"Short", BonusType::Short}, {"Byte", BonusType::Byte}, {"Float", BonusType::Float}});
}

// How a loadout item changes the weapons that its player picks up.
struct WeaponPropertyBonus {
  std::string ItemAttribute;
  std::vector<SkillCategory> SkillsCategory;
  bool IsReduce = false;
  bool IsAdd = false;  // true adds the value, false multiplies by it
  Skelder::NetworkDataType NetworkDataType = Skelder::NetworkDataType::Damage;
  BonusType BonusTypeEnum = BonusType::Short;  // the type in which the value is stored
  static constexpr auto Fields = FieldList(Field("ItemAttribute", &WeaponPropertyBonus::ItemAttribute),
                                           Field("SkillsCategory", &WeaponPropertyBonus::SkillsCategory),
                                           Field("IsReduce", &WeaponPropertyBonus::IsReduce),
                                           Field("IsAdd", &WeaponPropertyBonus::IsAdd),
                                           Field("NetworkDataType", &WeaponPropertyBonus::NetworkDataType),
                                           Field("BonusTypeEnum", &WeaponPropertyBonus::BonusTypeEnum));
};

struct ItemWeaponPropertyData {
  std::vector<WeaponPropertyBonus> Data;
  bool Contains(std::string_view itemAttribute) const {
    return GetWeaponPropertyBonus(itemAttribute) != nullptr;
  }
  const WeaponPropertyBonus* GetWeaponPropertyBonus(std::string_view itemAttribute) const {
    auto found = std::ranges::find(Data, itemAttribute, &WeaponPropertyBonus::ItemAttribute);
    return found == Data.end() ? nullptr : &*found;
  }
  static constexpr auto Fields = FieldList(Field("Data", &ItemWeaponPropertyData::Data));
};

}  // namespace Skelder
