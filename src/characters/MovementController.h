#pragma once

#include <deque>

#include "characters/Hit.h"
#include "characters/Hold.h"
#include "characters/Movement.h"
#include "characters/MovementRules.h"
#include "characters/PlayerState.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class Body;
class HealthController;
class MoveGameInput;
class PlayerLatencyController;

// Moves a player, bot or guard. The server runs every move input and force; the owning client runs the same
// inputs at once and is corrected by the server's snapshots (MovementReconciliationController); the other
// clients show the snapshots (MovementEntityInterpolationController).
//
// A new speed takes effect on the same tick at server and owner. See docs/players.md.
class MovementController final : public GameNetworkBehaviour,
                                 public SpeedAdditions,
                                 public IGameFixedUpdateObserver,
                                 public ILake,
                                 public IHit {
public:
  // Before the object wakes
  void SetBase(float speed, float lakeSpeed, bool ignoreKnockBack) {
    _speed = speed, _lakeSpeed = lakeSpeed, _ignoreKnockBack = ignoreKnockBack;
  }

  // Speed, in units per second
  float Speed() const { return _modifiedSpeed; }
  float RawSpeed() const { return _speed; }
  float OriginalSpeedWithAddition() const { return GroundSpeed(_speed, *this); }
  float LakeSpeedWithAddition() const { return LakeSpeed(_lakeSpeed, *this); }
  // Server: the new speed holds from `delay` and the owner's latency on.
  void ChangeSpeed(float speed, Ticks delay = {});
  void ResetSpeed(Ticks delay = {});
  // Server: added from now on, and taken away again with the hold.
  Hold HoldSpeed(const SpeedAdditions& added);

  // Moving
  void Move(const MoveGameInput& input);
  bool IsMoving() const { return _isMoving; }
  // Attacks and dashes count as inputs too: the owner's path is compared with the server's input by input.
  void UpdateLastTickInput(Skelder::Tick tick);
  PlayerState GetCurrentState() const;
  void SyncState(const PlayerState& state);
  void OnServerStateChange(const PlayerState& state);

  // Locks. A shorter one never shortens a longer one.
  static constexpr Ticks UntilUnlocked{-1};
  bool IsLocked() const;
  void LockMovement(Ticks ticks);
  void UnlockMovement();  // a stun goes on
  // Whoever is stunned can't use anything either.
  void StunMovement(Ticks ticks);
  Deadline StunnedUntil() const { return _stunMovementUntilTick; }
  uint8_t MovementLocks() const { return _movementLocks; }
  void AddMovementLock() { _movementLocks++; }
  void RemoveMovementLock();
  Hold HoldMovementLock();
  // The owner's tick up to which it has moved, when the server locks it for something that the owner began
  // earlier: moves until then may still be on their way.
  Hold HoldMovementLock(Skelder::Tick movedUntil);

  // Protection from knock-back
  bool IsKnockBackLocked() const;
  void AddKnockBackLock();
  void RemoveKnockBackLock();
  Hold HoldKnockBackLock();
  void LockKnockBackByTicks(Ticks ticks);

  // Forces change the body's velocity at once.
  void AddForce(Vec3 force, Skelder::Tick tick, MovementForceType forceType);
  void OnReceiveHit(const HitData& hit) override;

  void StartSwimming() override;
  void StopSwimming() override;

protected:
  void AwakeCallback() override;
  void StartClientCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  struct SpeedModifier {
    Skelder::Tick At;
    float Speed;
  };

  void ApplyDueSpeeds();
  void TrackMoving();
  void OnStun(Deadline until);
  void OnTargetChangeSpeed(Skelder::Tick tick, int16_t newSpeed);

  Synced<Deadline> _lockMovementUntilTick{this};
  Synced<Deadline> _stunMovementUntilTick{this, &MovementController::OnStun};
  Synced<int32_t> _knockBackLock{this};
  Synced<Deadline> _lockKnockBackUntilTick{this};
  // Once all changes are due: for a client that comes later than they were scheduled
  Synced<float> _scheduledSpeed{this};
  TargetRpc<Skelder::Tick, int16_t> TargetChangeSpeed{this, "TargetChangeSpeed",
                                                      &MovementController::OnTargetChangeSpeed};
  Rpc<Vec3, Skelder::Tick, MovementForceType> RpcAddForce{this, "RpcAddForce", &MovementController::AddForce};

  // Set by the template
  float _speed = 4.2f;
  float _lakeSpeed = 2;
  bool _ignoreKnockBack = false;

  float _modifiedSpeed = 0;  // in force now
  std::deque<SpeedModifier> _changeSpeedTicks;
  SpeedHistory _speedHistory;
  bool _isSwimming = false;

  uint8_t _movementLocks = 0;
  Skelder::Tick _movedUntil;
  Skelder::Tick _lastTickInput;
  Skelder::Tick _lastMoveTickInput{-1000};  // when the last move was executed
  bool _isMoving = false;
  bool _isMovingInSnapshot = false;

  Ref<IMovementControllerObserver> _movementControllerObserver;
  PlayerLatencyController* _latencyController = nullptr;
  HealthController* _healthController = nullptr;
  Ref<Body> _rigidBody;  // goes when the player dies

public:
  static constexpr auto Fields = FieldList(Field("Speed", &MovementController::_speed),
                                           Field("LakeSpeed", &MovementController::_lakeSpeed),
                                           Field("IgnoreKnockBack", &MovementController::_ignoreKnockBack));
};

}  // namespace Skelder
