#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/StoredDictionary.h"
#include "core/TypeIdMap.h"
#include "engine/Math.h"
#include "engine/Names.h"

// Names and pictures of everything that players can get: currencies, chests, items and characters.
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
  std::string Id;  // in lower case
  TextKey Name;
  PictureName Sprite;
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

  // Null for an unknown or empty id. Upper and lower case don't matter.
  const MetagameItemData* TryGetById(std::string_view itemId) const;
  // The name of the item's picture, or "" if there is none.
  std::string GetItemSprite(std::string_view itemId) const;
  std::string TryGetItemSprite(std::string_view itemId, std::string_view fallbackId) const;

  static std::string GetChestId(std::string chestType);
  std::string TryGetChestSprite(std::string_view chestType) const;
  // The picture of the chest without this piece. Piece 0 is the whole chest in large. If there is no such
  // picture, returns the same as the function above. Throws std::invalid_argument if the chest has no picture
  // at all.
  std::string TryGetBrokenChestSprite(std::string_view chestType, int32_t piece) const;

  // Reads a list of entries. If an entry has no text key or picture, their names are made from its type and
  // id.
  void ReadFrom(const JsonValue& json);
};

}  // namespace Skelder
