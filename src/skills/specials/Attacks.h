#pragma once

#include "characters/MeleeAttackController.h"
#include "skills/specials/LastingSpecial.h"

// Specials that strike: leap, bite and roar.
namespace Skelder {

// A leap in a straight line. Whoever stands where it lands is hit.
class JumpAttackController final : public LastingSpecial {
public:
  // Where a leap to there comes down: before the first wall on the rest of its way.
  Vec3 GetTargetPosition(Vec3 farthest) const;

protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  void OnBegin(const SkillProfile& skill) override;
  void OnStep() override;
  void OnCompleted(const SkillProfile& skill) override;

private:
  float _speed = 0;  // units a second
  int32_t _steps = 0;
};

// Lasts until the blow of its lunge falls.
class DashLifeStealSpecial final : public LastingSpecial {
protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  Ticks DurationOf(const SkillProfile& skill) const override;
  void OnBegin(const SkillProfile& skill) override;
  void OnStep() override;
};

// A lunge that heals by a share of what it takes.
class DashLifeStealController final : public MeleeAttackController {
public:
  void SetupAttack(const MeleeAttack& attack, int32_t healPercentage);

protected:
  void OnStartMeleeAttack() override { LockAims(); }
  void OnTryHitMeleeAttack(bool collide) override;
  void OnHitPlayer(const HitController::HitInfo& hit) override;

private:
  int32_t _healPercentage = 0;
};

// After a breath on the spot, hurts and stuns whoever stands in the cone before it.
class RoarGunController final : public LastingSpecial {
protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  Ticks DurationOf(const SkillProfile& skill) const override;
  void OnBegin(const SkillProfile& skill) override;
  void OnCompleted(const SkillProfile& skill) override;
};

}  // namespace Skelder
