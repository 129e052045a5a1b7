#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "characters/PlayerProfile.h"

namespace Skelder {

class SceneObject;

// The effect of an item, from the game's configuration: the attribute that it changes, and by how much at
// each level.
struct ItemEffect {
  std::string Attribute;
  std::string Operation;  // "add" or "multiply"
  float Base = 0;         // the attribute's value before the first item changes it
  std::vector<float> StatByLevel;
};
using ItemEffects = std::function<std::vector<ItemEffect>(const std::string& itemKey)>;

// The combined effect of a loadout's items. If several items change the same attribute, the first one decides
// its base.
class GameplayAttributes {
public:
  GameplayAttributes() = default;
  // An item that is unknown or has no known effect is ignored and logged. A level above the last one counts
  // as the last.
  GameplayAttributes(const std::vector<PlayerProfile::Item>& items, const ItemEffects& effects);

  // Returns 0 for an attribute that no item changes.
  float operator[](std::string_view attribute) const;
  const std::vector<std::pair<std::string, float>>& Attributes() const { return _attributes; }

private:
  void Apply(const ItemEffect& effect, float value);
  std::vector<std::pair<std::string, float>> _attributes;
};

// Calculates the effects of a loadout's items. Used on the server and on all clients.
class IGameplayAttributesFactory {
public:
  virtual ~IGameplayAttributesFactory() = default;
  virtual void Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) = 0;
};

class GameplayAttributesFactory final : public IGameplayAttributesFactory {
public:
  explicit GameplayAttributesFactory(ItemEffects effects) : _effects(std::move(effects)) {}
  void Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) override;

private:
  const ItemEffects _effects;
};

}  // namespace Skelder
