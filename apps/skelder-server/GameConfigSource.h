#pragma once

#include <memory>
#include <string>

#include "engine/World.h"
#include "engine/http/HttpClient.h"
#include "net/ClusterServer.h"
#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

class MetagameConfigCollection;

// The game configuration of the backend, which names it by a hash. Asked for until it is there; matches can
// be played meanwhile.
class GameConfigSource {
public:
  GameConfigSource(World& world, std::shared_ptr<IClusterServerInterface> cluster, std::string url);
  ~GameConfigSource();

  // The configuration is there: from then on matches give what players have earned.
  bool IsLoaded() const { return _config != nullptr; }
  // A player's points towards the next chest; none while there is no configuration.
  int32_t GetChestPoints(int32_t placement, int32_t kills) const;
  // The effects of a loadout item; none while there is no configuration.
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
