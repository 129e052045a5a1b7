#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "metagame/MetagameCache.h"

namespace protos {
class DataLoadouts;
}

namespace Skelder {

// The items that one character takes into a match, by slot. An empty key is an empty slot.
struct MetagameLoadout {
  // The places for items on the screens. The balance must allow as many.
  static constexpr int32_t Slots = 4;
  // The id of a new character's loadout until the backend has named it.
  static constexpr const char* OptimistLoadoutId = "new-loadout-id";

  std::string LoadoutId;
  std::string CharId;
  std::vector<std::string> ItemKeys;

  // The backend can only change a loadout that has an id.
  bool IsNamed() const { return !LoadoutId.empty() && LoadoutId != OptimistLoadoutId; }
  std::string KeyAt(size_t slot) const { return slot < ItemKeys.size() ? ItemKeys[slot] : ""; }
  // Replaces one item by another. If the first one isn't in the loadout, the other goes into the first empty
  // slot, or else into a new one.
  void Swap(const std::string& fromItemId, const std::string& toItemId);
};

class MetagameLoadoutCache final : public MetagameCache<MetagameLoadoutCache, protos::DataLoadouts> {
public:
  static constexpr const char* OptimistLoadoutId = MetagameLoadout::OptimistLoadoutId;

  void UpdateCache(const protos::DataLoadouts& data) override;
  void WriteTo(protos::DataLoadouts& data) const;

  std::vector<MetagameLoadout> Loadouts;
  const MetagameLoadout* GetLoadout(const std::string& loadoutId) const;
  // Returns an empty loadout for a character without one. It is not stored.
  MetagameLoadout GetLoadoutByChar(const std::string& charId) const;
  bool ShouldRefreshLoadouts() const { return GetLoadout(OptimistLoadoutId) != nullptr; }

  void AddLoadout(const std::string& loadoutId, const std::string& charId);
  // Throws std::out_of_range for an unknown loadout.
  void Swap(const std::string& loadoutId, const std::string& fromItemId, const std::string& toItemId);
};

}  // namespace Skelder
