#pragma once

#include "skills/SkillProfile.h"
#include "skills/inventory/ConsumableInputSystems.h"

namespace Skelder {

// Puts a consumable into the arena and removes it from the inventory.
class PlacedGameInputSystem : public ConsumableGameInputSystem {
public:
  using ConsumableGameInputSystem::ConsumableGameInputSystem;

protected:
  void ExecuteLogic() final;
  // Creates the object. ExecuteLogic then spawns it.
  virtual SceneObject& Make(const SkillProfile& skill) = 0;
};

// Puts a trap at the player's feet.
class TrapGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

// Puts a crate in front of the player.
class DestructibleBoxGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

// Hides the player in a barrel, unless it already is in one.
class BarrelGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

}  // namespace Skelder
