#pragma once

#include "skills/projectiles/ShootGameInputSystem.h"

namespace Skelder {

// Throws a bomb to the place that the player aims at, or to the first wall on the way.
class BombInflictDamageGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Spawn(const SkillProfile& skill) override;
};

class BombRollDamageGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Spawn(const SkillProfile& skill) override;
};

// Throws a boomerang at the nearest visible enemy ahead, or straight ahead.
class BoomerangGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Spawn(const SkillProfile& skill) override;
};

}  // namespace Skelder
