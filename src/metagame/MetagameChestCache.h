#pragma once

#include <optional>
#include <string>
#include <vector>

#include "metagame/MetagameCache.h"
#include "metagame/MetagameConfigCollection.h"
#include "metagame/MetagamePlayerCache.h"
#include "metagame/SafeClock.h"

namespace protos {
class DataPlayerChests;
}

namespace Skelder {

// One slot: empty, or a chest that is locked, unlocking or unlocked, as the clock has it.
struct MetagameChest {
  int32_t Id = 0;  // its place in the list
  std::string Type;
  int32_t League = 0;
  int64_t UnlockTimestamp = 0;  // 0 until the unlocking starts
  bool IsNew = false;
  const MetagameChestConfig* Config = nullptr;
  const SafeClock* Clock = nullptr;

  bool IsNull() const { return Type.empty(); }
  bool IsLocked() const { return !IsNull() && UnlockTimestamp == 0; }
  bool IsUnlocking() const { return !IsNull() && UnlockTimestamp > 0 && Clock->Now() < UnlockTimestamp; }
  bool IsUnlocked() const { return !IsNull() && UnlockTimestamp > 0 && Clock->Now() >= UnlockTimestamp; }
  int64_t GetRemainingTime() const;  // in seconds; a locked chest's whole time
};

class MetagameChestCache final : public MetagameCache<MetagameChestCache, protos::DataPlayerChests> {
public:
  MetagameChestCache(const MetagameChestConfig& config, const MetagamePlayerCache& player,
                     const SafeClock& clock)
      : _config(config), _player(player), _clock(clock) {}

  void UpdateCache(const protos::DataPlayerChests& data) override;
  void WriteTo(protos::DataPlayerChests& data) const;

  std::vector<MetagameChest> MatchChests;  // as many slots as the backend sends
  std::vector<MetagameChest> ShopChests;

  // A slot that doesn't exist is like an empty one.
  bool CanUnlockMatchChest(int32_t chestId) const;
  int32_t GetGemsPriceForChest(int32_t chestId) const;
  bool CanOpenMatchChest(int32_t chestId) const;
  int32_t SlotsWithChests() const;
  bool HasChestToOpen() const;
  bool HasChestToUnlock() const;
  std::optional<int64_t> HasUnlockingChest() const;  // its remaining seconds

  void UnlockMatchChest(int32_t chestId);
  void OpenMatchChest(int32_t chestId);
  // Into the first empty slot; without one the chest is lost. Tells nobody: the screens look when they are
  // shown.
  void AddMatchChest(const std::string& chestType, int32_t league);

private:
  const MetagameChest* Find(int32_t chestId) const;
  MetagameChest* Find(int32_t chestId);

  const MetagameChestConfig& _config;
  const MetagamePlayerCache& _player;
  const SafeClock& _clock;
};

}  // namespace Skelder
