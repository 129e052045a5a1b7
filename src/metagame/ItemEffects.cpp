#include "metagame/ItemEffects.h"

#include "metagame/MetagameConfigCollection.h"
#include "protocol/config_game_info.pb.h"

namespace Skelder {

std::vector<ItemEffect> EffectsOf(const MetagameItemConfig& config, const std::string& itemKey) {
  std::vector<ItemEffect> effects;
  for (const auto* effect : config.GetConfigsGameplayItem(itemKey))
    effects.push_back({effect->attribute(),
                       effect->operation(),
                       effect->base(),
                       {effect->statbylevel().begin(), effect->statbylevel().end()}});
  return effects;
}

}  // namespace Skelder
