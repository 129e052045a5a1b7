#pragma once

#include <memory>
#include <string>

#include "engine/World.h"
#include "engine/http/HttpClient.h"
#include "net/ClusterServer.h"
#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

class MetagameConfigCollection;

// Loads the backend's game configuration, which the backend names by a hash. Tries until it is loaded.
// Matches can be played meanwhile.
class GameConfigSource {
public:
  GameConfigSource(World& world, std::shared_ptr<IClusterServerInterface> cluster, std::string url);
  ~GameConfigSource();

  // When it is loaded, matches give players their rewards.
  bool IsLoaded() const { return _config != nullptr; }
  // Returns a player's points for the next chest, or 0 without a configuration.
  int32_t GetChestPoints(int32_t placement, int32_t kills) const;
  // Returns the effects of a loadout item, or nothing without a configuration.
  std::vector<ItemEffect> GetItemEffects(const std::string& itemKey) const;

private:
  Routine Fetch();

  std::shared_ptr<IClusterServerInterface> _cluster;
  const std::string _url;
  HttpClient _http;
  std::unique_ptr<MetagameConfigCollection> _config;
  RoutineHandle _fetch;
};

}  // namespace Skelder
