#pragma once

#include "characters/HitController.h"
#include "characters/Hold.h"
#include "core/GameBehaviour.h"

namespace Skelder {

struct MeleeAttack {
  Vec3 Direction;
  float Speed = 0;  // units a tick, on average
  float Range = 0;
  // The tick up to which its player walked before. The server begins later, and stamps each step with the
  // same tick as the player's own client: so the two paths can be compared.
  Skelder::Tick StartTick;
  int32_t Damage = 0;
  float KnockBack = 0;
};

// A lunge: carries its player forward until it strikes something, on the server and on its own client. It
// lives on the player for as long as it lasts.
class BaseMeleeAttackController : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void SetupAttack(const MeleeAttack& attack);
  int32_t TicksToDie() const { return _ticksToDie; }
  // Called on each step, for a side that may have heard late of its beginning: goes twice as fast until it is
  // this old.
  void CatchUp(Ticks age) {
    if (_ticks < age.Count) FixedUpdateLoop();
  }

protected:
  void FixedUpdateLoop() override;

  virtual void OnStartMeleeAttack() = 0;
  // The blow falls: with the first that it strikes, or near the end of its range.
  virtual void OnTryHitMeleeAttack(bool collide) = 0;
  virtual void OnFinishMeleeAttack() = 0;
  virtual void OnHitPlayer(const HitController::HitInfo& hit) = 0;

  const MeleeAttack& Attack() const { return _attack; }

private:
  void Step();
  void StrikeBlow(bool collide);
  void End();

  MeleeAttack _attack;
  float _left = 0;  // of its range
  int32_t _ticksToDie = 0, _ticks = 0;
  int32_t _ticksSinceBlow = -1;  // -1 before it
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
