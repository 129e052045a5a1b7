#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/MetagameRarityType.h"
#include "metagame/ShopProduct.h"
#include "metagame/TrophyRoadItem.h"

namespace protos {
class ConfigBattle;
class ConfigCharacter;
class ConfigChest;
class ConfigChestLeague;
class ConfigChestType;
class ConfigGameInfo;
class ConfigGameplayItem;
class ConfigItem;
class ConfigItems;
class ConfigItemUpgrade;
class ConfigLeague;
class ConfigOffer;
class ConfigPlayer;
class ConfigStore;
class ConfigTrophyRoad;
}  // namespace protos

// The balance of the metagame, with one object for each area. Client, match server and backend use the same
// objects. If the configuration doesn't know something, they return a neutral value: no cost, no cards, no
// league.
namespace Skelder {

class MetagamePlayerConfig {
public:
  void UpdateConfig(const protos::ConfigPlayer& config) { _config = &config; }
  int32_t GetGemsNeedForMissingGold(int32_t missingGold) const;

private:
  const protos::ConfigPlayer* _config = nullptr;
};

// Levels count from 0. For levels beyond the end of a list, its last entry counts.
class MetagameCharacterConfig {
public:
  void UpdateConfig(google::protobuf::RepeatedPtrField<protos::ConfigCharacter>& configChars);

  const protos::ConfigCharacter* GetConfigForId(const std::string& charId) const;
  int32_t GetCharLeague(const std::string& charId) const;
  MetagameRarityType GetCharRarity(const std::string& charId) const;
  int32_t GetGoldCostToUpgrade(const std::string& charId, int32_t level) const;
  // The cards needed from this level to the next, and the cards needed for all levels up to this one.
  int32_t GetAmountToUpgrade(const std::string& charId, int32_t level) const;
  int32_t GetTotalAmountToUpgrade(const std::string& charId, int32_t level) const;
  // Of all cards that the player has, those that count toward the next level.
  int32_t GetAmount(const std::string& charId, int32_t level, int32_t total) const;
  std::map<int32_t, std::vector<const protos::ConfigCharacter*>> GetCharsOrderedByLeague() const;

private:
  const google::protobuf::RepeatedPtrField<protos::ConfigCharacter>* _config = nullptr;
};

struct ChestPopupInfo {
  int32_t MinSoft = 0, MaxSoft = 0;
  int32_t Goodies = 0;  // the number of cards for characters and items
  int32_t MinRares = 0, MinEpics = 0;
  bool operator==(const ChestPopupInfo&) const = default;
};

class MetagameChestConfig {
public:
  void UpdateConfig(const protos::ConfigChest& config) { _config = &config; }
  const protos::ConfigChestType& GetConfigForType(const std::string& type) const;
  const protos::ConfigChestLeague& GetConfigForLeague(int32_t league) const;
  int64_t GetTotalSecondsToOpen(const std::string& type) const;
  int32_t GetGemsForTime(int64_t seconds) const;
  ChestPopupInfo GetChestPopupInfo(const std::string& type, int32_t league) const;

private:
  const protos::ConfigChest* _config = nullptr;
};

class MetagameLeagueConfig {
public:
  void UpdateConfig(const google::protobuf::RepeatedPtrField<protos::ConfigLeague>& config) {
    _config = &config;
  }
  const google::protobuf::RepeatedPtrField<protos::ConfigLeague>& GetLeagues() const { return *_config; }
  const protos::ConfigLeague& GetConfigForId(int32_t leagueId) const;
  int32_t GetLeagueForScore(int32_t score) const;

private:
  const google::protobuf::RepeatedPtrField<protos::ConfigLeague>* _config = nullptr;
};

class MetagameStoreConfig {
public:
  using Sections = std::map<std::string, std::vector<ShopProduct>>;

  void UpdateConfig(const protos::ConfigStore& store, const protos::ConfigOffer& offers);
  const Sections& GetConfigShopSessionsList() const { return _sections; }
  std::vector<ShopProduct> GetConfigShopProductsList() const;
  std::vector<std::string> ConfigSkusExtras;
  // The backend uses this to choose the first offer: each product, and how many times its price it is worth.
  std::vector<std::pair<ShopProduct, int32_t>> FirstOffers;

  // The league that opens a slot of the daily offers. Slots count from 0.
  int32_t GetUnlockLeagueForSlot(int32_t slot) const;
  int32_t GetMaxDailyOfferSlots() const;

private:
  Sections _sections;
  std::vector<uint32_t> _offerSlotsByLeague;
};

// Levels count from the lowest level of the item's rarity, which is mostly 1.
class MetagameItemConfig {
public:
  static constexpr int32_t NotUpgradable = std::numeric_limits<int32_t>::max();

  void UpdateConfig(const protos::ConfigItems& config) { _config = &config; }
  int32_t MaxLevel() const;
  int32_t LoadoutSize() const;
  int32_t TotalItems() const;
  std::vector<std::string> Keys() const;

  const protos::ConfigItem* GetConfigItem(const std::string& itemKey) const;
  MetagameRarityType GetRarity(const std::string& itemKey) const;
  int32_t GetLeague(const std::string& itemKey) const;
  const protos::ConfigItemUpgrade& GetConfigRarityUpgrade(MetagameRarityType rarity) const;
  int32_t GetMinLevel(MetagameRarityType rarity) const;
  int32_t GetMinLevelByKey(const std::string& itemKey) const { return GetMinLevel(GetRarity(itemKey)); }
  int32_t GetGoldUpgradeCost(MetagameRarityType rarity, int32_t level) const;
  int32_t GetUpgradeAmount(MetagameRarityType rarity, int32_t level) const;
  int32_t GetMaxAmount(const std::string& itemKey) const;
  int32_t CalculateAmountAfterUpgrades(int32_t amount, MetagameRarityType rarity, int32_t level) const;
  std::vector<const protos::ConfigGameplayItem*> GetConfigsGameplayItem(const std::string& itemKey) const;
  std::vector<std::string> GetCharWhitelist(const std::string& itemKey) const;
  bool IsAllowedToUse(const std::string& itemKey, const std::string& charId) const;
  std::vector<const protos::ConfigItem*> GetItemsForLeague(int32_t league) const;

private:
  const protos::ConfigItems* _config = nullptr;
};

class MetagameBattleConfig {
public:
  void UpdateConfig(const protos::ConfigBattle& config) { _config = &config; }
  // `placement` is 1 for the winner.
  int32_t GetChestPoints(int32_t placement, int32_t kills) const;
  float GetGoldPerSecond(int32_t league) const;
  int32_t GetMaxGoldPerDay(int32_t league) const;

private:
  const protos::ConfigBattle* _config = nullptr;
};

class MetagameTrophyRoadConfig {
public:
  explicit MetagameTrophyRoadConfig(const MetagameLeagueConfig& leagues) : _leagues(leagues) {}

  void UpdateConfig(const protos::ConfigTrophyRoad& config);
  // Puts the player's two other starting characters where the road says "locked".
  void SetupLockedChars(const std::string& second, const std::string& third);
  // How far the player has come from the last item to the next one, from 0 to 1.
  float CurrentItemPercentage(int32_t playerTrophies) const;

  std::map<int32_t, int32_t> ItemsPerLeague;
  std::vector<TrophyRoadItem> Items;  // sorted by trophies

private:
  const MetagameLeagueConfig& _leagues;
  const protos::ConfigTrophyRoad* _config = nullptr;
};

// All areas of the balance. Each reload updates the same objects, so references to them stay valid and see
// the new values.
class MetagameConfigCollection {
public:
  using Message = std::unique_ptr<protos::ConfigGameInfo>;
  explicit MetagameConfigCollection(Message config);
  ~MetagameConfigCollection();
  MetagameConfigCollection(const MetagameConfigCollection&) = delete;
  void UpdateConfig(Message config);

  MetagamePlayerConfig PlayerConfig;
  MetagameCharacterConfig CharacterConfig;
  MetagameChestConfig ChestConfig;
  MetagameLeagueConfig LeagueConfig;
  MetagameStoreConfig StoreConfig;
  MetagameItemConfig ItemConfig;
  MetagameBattleConfig BattleConfig;
  MetagameTrophyRoadConfig TrophyRoadConfig{LeagueConfig};

private:
  Message _config;
};

}  // namespace Skelder
