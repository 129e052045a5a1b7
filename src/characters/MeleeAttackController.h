#pragma once

#include "characters/HitController.h"
#include "characters/Hold.h"
#include "core/GameBehaviour.h"

namespace Skelder {

struct MeleeAttack {
  static constexpr float Reach = 1;  // how far a lunge strikes around its player, so also to its sides

  Vec3 Direction;
  float Speed = 0;  // units per tick, on average
  float Range = 0;
  // The tick up to which the player walked normally. The server starts the lunge later, but gives each step
  // the same tick as the player's own client, so that the two paths can be compared.
  Skelder::Tick StartTick;
  int32_t Damage = 0;
  float KnockBack = 0;
};

// A lunge: moves its player forward until it hits something, on the server and on the player's own client.
// The component exists for as long as the lunge lasts.
class BaseMeleeAttackController : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void SetupAttack(const MeleeAttack& attack);
  int32_t TicksToDie() const { return _ticksToDie; }
  // Must be called on each step if this side may have heard late of the lunge. It then moves twice as fast
  // until it has caught up.
  void CatchUp(Ticks age) {
    if (_ticks < age.Count) FixedUpdateLoop();
  }

protected:
  void FixedUpdateLoop() override;

  virtual void OnStartMeleeAttack() = 0;
  // The blow falls: when the player meets something, or near the end of the range.
  virtual void OnTryHitMeleeAttack(bool collide) = 0;
  virtual void OnFinishMeleeAttack() = 0;
  virtual void OnHitPlayer(const HitController::HitInfo& hit) = 0;
  // How long the player is held after the blow.
  virtual Ticks TicksAfterBlow() const { return Ticks(15); }

  const MeleeAttack& Attack() const { return _attack; }

private:
  void Step();
  void StrikeBlow(bool collide);
  void End();

  MeleeAttack _attack;
  float _left = 0;  // what is left of the range
  int32_t _ticksToDie = 0, _ticks = 0;
  int32_t _ticksSinceBlow = -1;  // -1 before the blow
  bool _hasStopped = false;
  Hold _movementLock;
};

// The attack of a weapon with a blade.
class MeleeAttackController : public BaseMeleeAttackController {
protected:
  void LockAims();
  void OnStartMeleeAttack() override;
  void OnTryHitMeleeAttack(bool collide) override;
  void OnFinishMeleeAttack() override;
  void OnHitPlayer(const HitController::HitInfo& hit) override;
};

}  // namespace Skelder
