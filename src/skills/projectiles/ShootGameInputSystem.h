#pragma once

#include <vector>

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/SkillProfile.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

class SniperController;

// Uses a weapon. This class does what all weapons have in common. Derived classes create what flies, or move
// the player.
class ShootGameInputSystem : public GameInputSystemFor<ShootGameInput> {
public:
  ShootGameInputSystem(SceneObject& player, const ShootGameInput& input);

  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
  void ExecutePosNotify() override;
  // Server only: spawns the shot's objects.
  virtual void Spawn(const SkillProfile&) {}
  // Server and the player's own client: what the shooter itself does.
  virtual void Act(const SkillProfile&) {}

  // Null if the weapon is no longer in its slot.
  const SkillProfile* Skill() const;
  // The projectile, which flies from the player in the direction of the aim.
  ProjectileProperties Shot(const SkillProfile& skill) const;
  // True if this shot slows its targets down.
  bool IsSlowShot() const;
  // The weapon's speed, multiplied by all factors of the player's components.
  float GetShootSpeed(const SkillProfile& skill) const;

  // The aim for this sniper shot. Null for other weapons, or if the player didn't aim.
  SniperController* SniperAim() const;

  const int32_t ProjectileId;  // the same for all pieces of the shot

private:
  void TryCallOnPlayerShoot();
  bool _calledOnPlayerShoot = false;
};

// How a weapon that shoots straight distributes its shots.
struct ShotPattern {
  SkillCategory Style;
  bool IsFan = false;            // several pellets side by side instead of one
  bool Scatters = false;         // in a random direction inside the weapon's angle
  bool TakesRangeBonus = false;  // the giraffe's special increases the range
  bool TakesSlow = false;        // a shot that slows looks cold
};

// Fires bows, guns, machine guns and snipers.
class ProjectileGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;
  // Returns the pieces of a shot. They differ from `shot` only in their paths. `angle` is in degrees.
  static std::vector<ProjectileProperties> Scatter(const ShotPattern& pattern,
                                                   const ProjectileProperties& shot, float angle,
                                                   Random& random);

protected:
  void Spawn(const SkillProfile& skill) override;
};

// The player lunges at the enemy. Its own client starts the lunge at once.
class MeleeGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Act(const SkillProfile& skill) override;
  void ExecutePosNotify() override;
};

}  // namespace Skelder
