#pragma once

#include "skills/SkillProfile.h"
#include "skills/inventory/ConsumableInputSystems.h"

namespace Skelder {

// Puts a consumable into the arena, and so uses it up.
class PlacedGameInputSystem : public ConsumableGameInputSystem {
public:
  using ConsumableGameInputSystem::ConsumableGameInputSystem;

protected:
  void ExecuteLogic() final;
  // Creates the object, which ExecuteLogic spawns.
  virtual SceneObject& Make(const SkillProfile& skill) = 0;
};

// At the player's feet
class TrapGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

// A crate in front of the player
class DestructibleBoxGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

// Over the player, unless it hides in one
class BarrelGameInputSystem final : public PlacedGameInputSystem {
public:
  using PlacedGameInputSystem::PlacedGameInputSystem;
  bool PreValidate(NetworkErrorType& error) override;

protected:
  SceneObject& Make(const SkillProfile& skill) override;
};

}  // namespace Skelder
