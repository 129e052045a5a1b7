#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "characters/PlayerProfile.h"

namespace Skelder {

class SceneObject;

// The effect of an item in the game's configuration: which attribute it changes, and by how much at each
// level.
struct ItemEffect {
  std::string Attribute;
  std::string Operation;  // "add" or "multiply"
  float Base = 0;         // the attribute's value before its first operation
  std::vector<float> StatByLevel;
};
using ItemEffects = std::function<std::vector<ItemEffect>(const std::string& itemKey)>;

// The combined effect of a loadout's items. If several change one attribute, the first sets its base.
class GameplayAttributes {
public:
  GameplayAttributes() = default;
  // An item that nobody knows, or knows no effect of, contributes nothing and is logged. A level beyond the
  // last counts as the last.
  GameplayAttributes(const std::vector<PlayerProfile::Item>& items, const ItemEffects& effects);

  // 0 for one that no item changes
  float operator[](std::string_view attribute) const;
  const std::vector<std::pair<std::string, float>>& Attributes() const { return _attributes; }

private:
  void Apply(const ItemEffect& effect, float value);
  std::vector<std::pair<std::string, float>> _attributes;
};

// Turns the items of a loadout into what they do to their player. Asked on the server and on every client.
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
