#include "skills/items/GameplayAttributesFactory.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "skills/items/GameplayAttributesBehaviour.h"

namespace Skelder {

GameplayAttributes::GameplayAttributes(const std::vector<PlayerProfile::Item>& items,
                                       const ItemEffects& effects) {
  for (const auto& item : items) {
    auto found = effects ? effects(item.Key) : std::vector<ItemEffect>{};
    if (found.empty())
      LogError("Item \"" + item.Key + "\" does nothing: the configuration has no effect of it");
    for (const ItemEffect& effect : found) {
      auto levels = static_cast<int32_t>(effect.StatByLevel.size());
      int32_t level = std::clamp(item.Level, std::min(1, levels), levels);
      if (level != item.Level)
        LogError("Item \"" + item.Key + "\" has no level " + std::to_string(item.Level) + ": level " +
                 std::to_string(level) + " counts");
      if (level > 0) Apply(effect, effect.StatByLevel[static_cast<size_t>(level - 1)]);
    }
  }
}

void GameplayAttributes::Apply(const ItemEffect& effect, float value) {
  auto found = std::ranges::find(_attributes, effect.Attribute, &std::pair<std::string, float>::first);
  if (found == _attributes.end()) found = _attributes.insert(found, {effect.Attribute, effect.Base});
  if (effect.Operation == "add") {
    found->second += value;
  } else if (effect.Operation == "multiply") {
    found->second *= value;
  } else {
    LogError("<GameplayAttributes> Invalid operation " + effect.Operation);
  }
}

float GameplayAttributes::operator[](ItemAttribute attribute) const {
  auto found = std::ranges::find(_attributes, NameOf(attribute), &std::pair<std::string, float>::first);
  return found == _attributes.end() ? 0 : found->second;
}

void GameplayAttributesFactory::Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) {
  if (items.empty() || player.Get<GameplayAttributesBehaviour>()) return;
  player.Add<GameplayAttributesBehaviour>().Setup(GameplayAttributes(items, _effects));
}

}  // namespace Skelder
