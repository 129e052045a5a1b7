#pragma once

#include "skills/projectiles/ShootGameInputSystem.h"

namespace Skelder {

// Throws a bomb onto the point that is aimed at. A wall on the way stops it.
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

// At the nearest enemy in sight ahead, or straight on.
class BoomerangGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Spawn(const SkillProfile& skill) override;
};

}  // namespace Skelder
