#pragma once

#include <vector>

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"
#include "skills/SkillProfile.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

class SniperController;

// Uses a weapon. What all weapons share is here; each kind adds what the server lets fly, or what the player
// does.
class ShootGameInputSystem : public GameInputSystemFor<ShootGameInput> {
public:
  ShootGameInputSystem(SceneObject& player, const ShootGameInput& input);

  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;
  bool Validate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
  void ExecutePosNotify() override;
  // Server: puts on the network what this shot is made of.
  virtual void Spawn(const SkillProfile&) {}
  // Server and owner: what the shooter itself does.
  virtual void Act(const SkillProfile&) {}

  // Null once the weapon has left its slot.
  const SkillProfile* Skill() const;
  // The projectile, which flies from the player along the aim.
  ProjectileProperties Shot(const SkillProfile& skill) const;
  // Whether this shot slows whom it hits.
  bool IsSlowShot() const;
  // The weapon's speed, times the factors of everything on the player that changes it.
  float GetShootSpeed(const SkillProfile& skill) const;

  // The aim that steadied this weapon; null for other weapons and without an aim.
  SniperController* SniperAim() const;

  const int32_t ProjectileId;  // shared by all pieces of the shot

private:
  void TryCallOnPlayerShoot();
  bool _calledOnPlayerShoot = false;
};

// How a weapon that shoots straight scatters its shots.
struct ShotPattern {
  SkillCategory Style;
  bool IsFan = false;            // pellets side by side over the weapon's angle, instead of one
  bool Scatters = false;         // anywhere within half of the angle to either side
  bool TakesRangeBonus = false;  // lookouts reach further
  bool TakesSlow = false;        // a cold shot looks cold
};

// Bow, gun, machine gun and sniper.
class ProjectileGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;
  // The pieces of a shot, each like `shot` but for its way. `angle` is in degrees.
  static std::vector<ProjectileProperties> Scatter(const ShotPattern& pattern,
                                                   const ProjectileProperties& shot, float angle,
                                                   Random& random);

protected:
  void Spawn(const SkillProfile& skill) override;
};

// The player lunges at the enemy. Its own client does so at once.
class MeleeGameInputSystem final : public ShootGameInputSystem {
public:
  using ShootGameInputSystem::ShootGameInputSystem;

protected:
  void Act(const SkillProfile& skill) override;
  void ExecutePosNotify() override;
};

}  // namespace Skelder
