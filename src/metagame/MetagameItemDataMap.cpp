#include "metagame/MetagameItemDataMap.h"

#include <algorithm>
#include <cctype>

namespace Skelder {

namespace {
std::string_view PrefixOf(MetagameItemType type) {
  switch (type) {
    case MetagameItemType::SoftCurrency:
    case MetagameItemType::HardCurrency:
      return "currency_";
    case MetagameItemType::Chest:
      return "chest_";
    case MetagameItemType::Item:
      return "item_";
    case MetagameItemType::Char:
      return "char_";
    default:
      return "";
  }
}
}  // namespace

const MetagameItemData* MetagameItemDataMap::TryGetById(std::string_view itemId) const {
  std::string lower(itemId);
  std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return std::tolower(c); });
  return lower.empty() ? nullptr : Find(lower);
}

std::string MetagameItemDataMap::GetItemSprite(std::string_view itemId) const {
  const MetagameItemData* found = TryGetById(itemId);
  return found ? found->Sprite : "";
}

std::string MetagameItemDataMap::TryGetItemSprite(std::string_view itemId,
                                                  std::string_view fallbackId) const {
  std::string sprite = GetItemSprite(itemId);
  return sprite.empty() ? GetItemSprite(fallbackId) : sprite;
}

std::string MetagameItemDataMap::GetChestId(std::string chestType) {
  constexpr std::string_view suffix = "_chest";
  for (size_t at; (at = chestType.find(suffix)) != std::string::npos;) chestType.erase(at, suffix.size());
  return chestType;
}

std::string MetagameItemDataMap::TryGetChestSprite(std::string_view chestType) const {
  return TryGetItemSprite(GetChestId(std::string(chestType)), "common_chest");
}

std::string MetagameItemDataMap::TryGetBrokenChestSprite(std::string_view chestType, int32_t piece) const {
  std::string whole = TryGetChestSprite(chestType);
  if (whole.empty())
    throw std::invalid_argument("neither \"" + std::string(chestType) +
                                "\" nor \"common_chest\" has a picture");
  return TryGetItemSprite(whole + "_b" + std::to_string(piece), GetChestId(std::string(chestType)));
}

void MetagameItemDataMap::ReadFrom(const JsonValue& json) {
  auto items = ReadJson<std::vector<MetagameItemData>>(json);
  for (size_t i = 0; i < items.size(); i++) {
    MetagameItemData& item = items[i];
    if (item.Id.empty()) json.At(i).Fail("an \"Id\"");
    if (item.Name.empty()) item.Name = std::string(PrefixOf(item.ItemType)) + item.Id;
    if (item.Sprite.empty()) item.Sprite = item.Name;
  }
  *this = MetagameItemDataMap(std::move(items));
}

}  // namespace Skelder
