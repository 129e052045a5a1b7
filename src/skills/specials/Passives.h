#pragma once

#include <deque>
#include <map>

#include "characters/Health.h"
#include "characters/Hold.h"
#include "characters/Movement.h"
#include "engine/Fields.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/inventory/InventoryObservers.h"
#include "skills/projectiles/Shot.h"

// Abilities that need no button.
namespace Skelder {

// After it was hurt, the player moves and shoots faster for a while. The server chooses the tick on which
// this starts everywhere.
class RageNetworkController final : public GameNetworkBehaviour,
                                    public IGameFixedUpdateObserver,
                                    public HealthObserver,
                                    public ICooldownModifier {
public:
  void EnqueueTookDamageTick();
  bool IsOnRage() const { return _isOnRage; }

  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override { EnqueueTookDamageTick(); }
  float GetCooldownReduction(InventorySlotType slot, int32_t useCount) override;
  float ApplyCooldownReduction(InventorySlotType slot, int32_t useCount, float cooldown) override {
    return cooldown - GetCooldownReduction(slot, useCount) * cooldown;
  }
  float GetReductionSince(InventorySlotType slot, int32_t useCount, Skelder::Tick usedAt,
                          bool wasReduced) override;

protected:
  void FixedUpdateLoop() override;

private:
  void OnTickTookDamage(Skelder::Tick tick) { _starts.push_back(tick); }
  void SetOnRage(bool onRage);
  void ReduceRunningCooldowns();
  void Show() const;

  Rpc<Skelder::Tick> RpcSyncTickTookDamage{this, "RpcSyncTickTookDamage",
                                           &RageNetworkController::OnTickTookDamage};

  // Set by the template, as fractions.
  float _movementAdditionalPercent = 0.5f, _cooldownReductionPercent = 0.5f;
  float _rageDurationInSeconds = 2;

  std::deque<Skelder::Tick> _starts;  // starts in the future
  Skelder::Tick _tickStartRage{-100000};
  Skelder::Tick _beganAt{-100000};  // a hit during the rage extends it, but shortens no cooldown again
  bool _isOnRage = false;
  Hold _faster;
  // For each weapon, the number of the use that rage has shortened
  std::map<InventorySlotType, int32_t> _shortened;

public:
  static constexpr auto Fields =
      FieldList(Field("MovementAdditionalPercent", &RageNetworkController::_movementAdditionalPercent),
                Field("CooldownReductionPercent", &RageNetworkController::_cooldownReductionPercent),
                Field("RageDurationInSeconds", &RageNetworkController::_rageDurationInSeconds));
};

// A player that has walked undisturbed for a while slides: it is faster, but easier to push.
class SlidePassiveController final : public GameNetworkBehaviour,
                                     public IGameFixedUpdateObserver,
                                     public HealthObserver,
                                     public IShootable,
                                     public IKnockbackAmplifier {
public:
  bool IsSliding() const { return _isSliding; }
  float KnockbackAmplifier() const override;

  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin origin) override {
    if (origin != ChangeHealthOrigin::DamageRedZone) SetSliding(false);
  }
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t) override { SetSliding(false); }

protected:
  void StartClientCallback() override;
  void FixedUpdateLoop() override;

private:
  void SetSliding(bool sliding);
  void Show(bool sliding);

  Synced<bool> _isSliding{this, false, &SlidePassiveController::Show};

  // Set by the template.
  float _delayToStartSlideInSeconds = 1.5f;
  int32_t _additionalVelocityInSlide = 5;
  float _knockbackAmplifier = 20;

  int32_t _stepsWalked = 0;
  Hold _faster;
  Skelder::Tick _stoppedAt{-100000};

public:
  static constexpr auto Fields =
      FieldList(Field("DelayToStartSlideInSeconds", &SlidePassiveController::_delayToStartSlideInSeconds),
                Field("AdditionalVelocityInSlide", &SlidePassiveController::_additionalVelocityInSlide),
                Field("KnockbackAmplifier", &SlidePassiveController::_knockbackAmplifier));
};

// Team-mates aren't pushed or stopped by this animal, so that it doesn't interrupt them while they revive a
// friend or exchange an item. They push it out of their way instead.
class YieldToTeamController final : public GameBehaviour {
protected:
  void AwakeCallback() override;
};

// The player's shots slow their targets down.
class SlowMovementObserver final : public Component, public IProjectile {
public:
  void ServerOnHit(SceneObject& owner, SceneObject& hitPlayer, int32_t projectileId) override;
  void OnClientHitTarget() override {}
  void OnServerHitTarget(Vec3, uint32_t) override {}
  void OnServerMissedTarget() override {}

private:
  float _slowSpeedPercentage = 1;  // multiplies the target's speed
  float _slowDurationInSeconds = 2;
  float _dragMultiplier = 1;

public:
  static constexpr auto Fields =
      FieldList(Field("SlowSpeedPercentage", &SlowMovementObserver::_slowSpeedPercentage),
                Field("SlowDurationInSeconds", &SlowMovementObserver::_slowDurationInSeconds),
                Field("DragMultiplier", &SlowMovementObserver::_dragMultiplier));
};

}  // namespace Skelder
