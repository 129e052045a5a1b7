#include "metagame/MetagameLoadoutCache.h"

#include <algorithm>
#include <stdexcept>

#include "protocol/data_loadouts.pb.h"

namespace Skelder {

void MetagameLoadout::Swap(const std::string& fromItemId, const std::string& toItemId) {
  auto slot = std::find(ItemKeys.begin(), ItemKeys.end(), fromItemId);
  if (slot == ItemKeys.end()) slot = std::find(ItemKeys.begin(), ItemKeys.end(), "");
  if (slot == ItemKeys.end()) slot = ItemKeys.insert(ItemKeys.end(), "");
  *slot = toItemId;
}

void MetagameLoadoutCache::UpdateCache(const protos::DataLoadouts& data) {
  Loadouts.clear();
  for (const auto& loadout : data.loadouts())
    Loadouts.push_back(
        {loadout.loadoutid(), loadout.charid(), {loadout.itemkeys().begin(), loadout.itemkeys().end()}});
  NotifyObservers();
}

void MetagameLoadoutCache::WriteTo(protos::DataLoadouts& data) const {
  data.clear_loadouts();
  for (const MetagameLoadout& loadout : Loadouts) {
    auto& written = *data.add_loadouts();
    written.set_loadoutid(loadout.LoadoutId);
    written.set_charid(loadout.CharId);
    for (const std::string& key : loadout.ItemKeys) written.add_itemkeys(key);
  }
}

const MetagameLoadout* MetagameLoadoutCache::GetLoadout(const std::string& loadoutId) const {
  const auto found = std::find_if(Loadouts.begin(), Loadouts.end(), [&](const MetagameLoadout& loadout) {
    return loadout.LoadoutId == loadoutId;
  });
  return found == Loadouts.end() ? nullptr : &*found;
}

MetagameLoadout MetagameLoadoutCache::GetLoadoutByChar(const std::string& charId) const {
  const auto found = std::find_if(Loadouts.begin(), Loadouts.end(),
                                  [&](const MetagameLoadout& loadout) { return loadout.CharId == charId; });
  return found == Loadouts.end() ? MetagameLoadout{"", charId, {}} : *found;
}

void MetagameLoadoutCache::AddLoadout(const std::string& loadoutId, const std::string& charId) {
  Loadouts.push_back({loadoutId, charId, {}});
  NotifyObservers();
}

void MetagameLoadoutCache::Swap(const std::string& loadoutId, const std::string& fromItemId,
                                const std::string& toItemId) {
  auto* loadout = const_cast<MetagameLoadout*>(GetLoadout(loadoutId));
  if (!loadout) throw std::out_of_range("The player has no loadout \"" + loadoutId + "\"");
  loadout->Swap(fromItemId, toItemId);
  NotifyObservers();
}

}  // namespace Skelder
