#pragma once

#include <string>
#include <vector>

#include "metagame/MetagameCache.h"

namespace protos {
class DataLoadouts;
}

namespace Skelder {

// The items that one character carries into a match, by slot; an empty key is an empty slot.
struct MetagameLoadout {
  // Of a character just won, until the backend has named its loadout.
  static constexpr const char* OptimistLoadoutId = "new-loadout-id";

  std::string LoadoutId;
  std::string CharId;
  std::vector<std::string> ItemKeys;

  // Only then can the backend be asked to change it.
  bool IsNamed() const { return !LoadoutId.empty() && LoadoutId != OptimistLoadoutId; }
  std::string KeyAt(size_t slot) const { return slot < ItemKeys.size() ? ItemKeys[slot] : ""; }
  // Puts an item where another is, else into the first empty slot, else into a new one.
  void Swap(const std::string& fromItemId, const std::string& toItemId);
};

class MetagameLoadoutCache final : public MetagameCache<MetagameLoadoutCache, protos::DataLoadouts> {
public:
  static constexpr const char* OptimistLoadoutId = MetagameLoadout::OptimistLoadoutId;

  void UpdateCache(const protos::DataLoadouts& data) override;
  void WriteTo(protos::DataLoadouts& data) const;

  std::vector<MetagameLoadout> Loadouts;
  const MetagameLoadout* GetLoadout(const std::string& loadoutId) const;
  // A character without one gets an empty one, which isn't kept.
  MetagameLoadout GetLoadoutByChar(const std::string& charId) const;
  bool ShouldRefreshLoadouts() const { return GetLoadout(OptimistLoadoutId) != nullptr; }

  void AddLoadout(const std::string& loadoutId, const std::string& charId);
  // Throws std::out_of_range for an unknown loadout.
  void Swap(const std::string& loadoutId, const std::string& fromItemId, const std::string& toItemId);
};

}  // namespace Skelder
