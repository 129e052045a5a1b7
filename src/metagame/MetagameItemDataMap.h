#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/StoredDictionary.h"
#include "core/TypeIdMap.h"
#include "engine/Math.h"

// How everything that the metagame hands out looks: currencies, chests, items, characters.
namespace Skelder {

enum class MetagameItemType : int32_t { Other, SoftCurrency, HardCurrency, Chest, Item, Char };
constexpr auto EnumTable(MetagameItemType) {
  using enum MetagameItemType;
  return EnumNames<MetagameItemType>({{"Other", Other},
                                      {"SoftCurrency", SoftCurrency},
                                      {"HardCurrency", HardCurrency},
                                      {"Chest", Chest},
                                      {"Item", Item},
                                      {"Char", Char}});
}

struct MetagameItemData {
  std::string Id;    // lower case
  std::string Name;  // text key
  std::string Sprite;
  MetagameItemType ItemType = MetagameItemType::Other;
  float StoredScale = 1;

  bool IsCurrency() const {
    return ItemType == MetagameItemType::SoftCurrency || ItemType == MetagameItemType::HardCurrency;
  }
  float Scale() const { return StoredScale > 0 ? StoredScale : 1; }

  static constexpr auto Fields =
      FieldList(Field("Id", &MetagameItemData::Id), Field("Name", &MetagameItemData::Name),
                Field("Sprite", &MetagameItemData::Sprite), Field("Type", &MetagameItemData::ItemType),
                Field("Scale", &MetagameItemData::StoredScale));
};

class MetagameItemDataMap : public TypeIdMap<std::string, MetagameItemData> {
public:
  using TypeIdMap::TypeIdMap;

  // Null for an unknown or empty id; capitals don't matter.
  const MetagameItemData* TryGetById(std::string_view itemId) const;
  // A picture's name, "" where there is none.
  std::string GetItemSprite(std::string_view itemId) const;
  std::string TryGetItemSprite(std::string_view itemId, std::string_view fallbackId) const;

  static std::string GetChestId(std::string chestType);
  std::string TryGetChestSprite(std::string_view chestType) const;
  // The chest with that piece broken off, large and whole for piece 0, or as above when there is no such picture. Throws
  // std::invalid_argument when there is no picture of a chest at all.
  std::string TryGetBrokenChestSprite(std::string_view chestType, int32_t piece) const;

  // A list of entries. An entry without a text key or picture has them called after its type and id.
  void ReadFrom(const JsonValue& json);
};

}  // namespace Skelder
