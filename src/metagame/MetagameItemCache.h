#pragma once

#include <map>
#include <string>
#include <vector>

#include "metagame/MetagameCache.h"
#include "metagame/MetagameConfigCollection.h"

namespace protos {
class DataItem;
class DataItems;
}  // namespace protos

namespace Skelder {

// An item that the player owns. Its factory makes it, and updates the values that depend on level and cards.
struct MetagameItem {
  std::string Key;
  int32_t Amount = 0;  // all cards that were ever collected, up to MaxAmount
  int32_t Level = 0;
  bool IsNew = false;

  MetagameRarityType Rarity = MetagameRarityType::None;
  int32_t MaxAmount = -1;
  int32_t MaxLevel = -1;
  int32_t UpgradeGoldCost = -1;
  int32_t AmountToUpgrade = -1;  // the cards that the next level needs
  int32_t CurrentAmount = -1;    // the cards that count toward the next level

  std::string LocKeyName() const { return "item_" + Key; }
  std::string LocKeyDesc() const { return "item_" + Key + "_desc"; }

  class Factory {
  public:
    explicit Factory(const MetagameItemConfig& config) : _config(config) {}
    MetagameItem Create(std::string key, int32_t amount, int32_t level, bool isNew) const;
    void SetLevel(MetagameItem& item, int32_t level) const;
    void AddAmount(MetagameItem& item, int32_t amount) const;

  private:
    void Derive(MetagameItem& item) const;
    const MetagameItemConfig& _config;
  };
};

class MetagameItemCache final : public MetagameCache<MetagameItemCache, protos::DataItems> {
public:
  explicit MetagameItemCache(const MetagameItemConfig& config) : _config(config), _factory(config) {}

  void UpdateCache(const protos::DataItems& data) override;
  void WriteTo(protos::DataItems& data) const;

  std::map<std::string, MetagameItem> Items;
  bool HasItem(const std::string& key) const { return Items.contains(key); }
  // Throws std::out_of_range if the player doesn't own the item.
  const MetagameItem& GetItem(const std::string& key) const;
  std::vector<std::string> ItemKeys() const;
  int32_t GetAmountForFirstUpgrade(const std::string& key) const;
  // The number of cards that the item still takes. More of them would be lost.
  int32_t RoomFor(const std::string& key) const;
  // The items of all leagues up to this one that are at least so rare and take this many cards.
  std::vector<std::string> ItemsToFind(int32_t league, MetagameRarityType least, int32_t cards) const;

  // Adds cards of an item. The player may not own it yet.
  MetagameItem& AddItem(const std::string& key, int32_t amount, bool notify);
  void UpgradeItemLevel(const std::string& key);
  void MarkNotNew(const std::string& key);
  // Adds one card of each item that the player doesn't own.
  void UnlockAll();

private:
  void AddItem(const protos::DataItem& data);
  MetagameItem& Need(const std::string& key);

  const MetagameItemConfig& _config;
  const MetagameItem::Factory _factory;
};

}  // namespace Skelder
