#pragma once

#include "characters/Hit.h"
#include "characters/Visibility.h"
#include "skills/projectiles/Shot.h"
#include "skills/specials/Invisibility.h"
#include "skills/specials/LastingSpecial.h"

// Specials that change for a while what their player can do or what can be done to it.
namespace Skelder {

// The player can't be hurt or moved, but can't move itself either. Its first shot ends this.
class ImmunityController final : public LastingSpecial, public IShootable {
public:
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t) override { End(); }

protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  bool ShowsTime() const override { return true; }
  void OnBegin(const SkillProfile& skill) override;
  std::optional<Ticks> Cooldown(const SkillProfile&, Ticks lasted) const override {
    return CooldownAfter(lasted, 1, Ticks(60));
  }
};

// The player moves faster and can't be hurt.
class RoarBuffNetworkController final : public LastingSpecial {
protected:
  SpecialProperties Shown(const SkillProfile&) const override { return SpecialProperties("RoarBuff"); }
  void OnBegin(const SkillProfile& skill) override;
};

// The player stands still in a bush, eats it and is healed.
class GrassRecoveryController final : public LastingSpecial {
public:
  bool CanBegin() const override;

protected:
  SpecialProperties Shown(const SkillProfile&) const override { return SpecialProperties("EatGrass"); }
  void OnBegin(const SkillProfile& skill) override;
  void OnCompleted(const SkillProfile& skill) override;
};

// The player fades for a second. Then enemies only see it if they come near. A shot or a hit ends this.
class InvisibilityController final : public LastingSpecial,
                                     public IShootable,
                                     public IHit,
                                     public IInvisibility {
public:
  bool IsBeingSeenBySomeone() const override;
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t) override { End(); }
  void OnReceiveHit(const HitData&) override {
    if (IsServer()) End();
  }

protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  bool ShowsTime() const override { return true; }
  Ticks DurationOf(const SkillProfile& skill) const override;
  std::optional<Ticks> Cooldown(const SkillProfile& skill, Ticks lasted) const override;
  void AwakeCallback() override;
  void FixedUpdateLoop() override;

private:
  Ticks TimeToFade() const { return Ticks::RoundedFromSeconds(_animationCooldownInSeconds); }

  // Set by the template.
  VisibilityConfig _hidden{.Type = VisibilityType::InvisibilitySpecial};
  float _animationCooldownInSeconds = 1;

  Hold _hiding;

public:
  static constexpr auto Fields =
      FieldList(Field("VisibilityConfig", &InvisibilityController::_hidden),
                Field("AnimationCooldownInSeconds", &InvisibilityController::_animationCooldownInSeconds));
};

// The player stands still, sees and shoots further, and is visible to everybody. A hit ends this.
class WideRangeController final : public LastingSpecial,
                                  public IHit,
                                  public IShootSpeedModifier,
                                  public IAimTimeModifier {
public:
  void OnReceiveHit(const HitData&) override {
    if (IsServer()) End();
  }
  float ShootSpeedModifier() const override;
  float AimTimePercent() const override;

protected:
  SpecialProperties Shown(const SkillProfile&) const override { return SpecialProperties("WideRange"); }
  bool ShowsTime() const override { return true; }
  void OnBegin(const SkillProfile& skill) override;
  std::optional<Ticks> Cooldown(const SkillProfile&, Ticks lasted) const override {
    return CooldownAfter(lasted, 0.1f, Ticks(60));
  }
  void OnShow(bool active, const SkillProfile& skill) override;

private:
  Hold _zoom;
};

// The next shot slows its target down.
class SlowShootController final : public LastingSpecial, public IShootable, public IProjectile {
public:
  bool CanBegin() const override { return true; }  // a second use starts its time again
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t projectileId) override;
  void ServerOnHit(SceneObject& owner, SceneObject& hitPlayer, int32_t projectileId) override;
  void OnClientHitTarget() override {}
  void OnServerHitTarget(Vec3, uint32_t) override {}
  void OnServerMissedTarget() override {}

protected:
  SpecialProperties Shown(const SkillProfile&) const override { return SpecialProperties("SlowShoot"); }
  bool ShowsTime() const override { return true; }

private:
  int32_t _slowProjectileId = -1;
};

}  // namespace Skelder
