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

// Moves a player, bot or guard. The server carries out all moves and forces. The player's own client carries
// out the same moves at once, and is corrected by the server's snapshots (MovementReconciliationController).
// Other clients only show the snapshots (MovementEntityInterpolationController).
//
// A new speed takes effect on the same tick on the server and on the player's own client. See
// docs/players.md.
class MovementController final : public GameNetworkBehaviour,
                                 public SpeedAdditions,
                                 public IGameFixedUpdateObserver,
                                 public ILake,
                                 public IHit {
public:
  // Must be called before the object wakes.
  void SetBase(float speed, float lakeSpeed, bool ignoreKnockBack) {
    _speed = speed, _lakeSpeed = lakeSpeed, _ignoreKnockBack = ignoreKnockBack;
  }

  // Speed, in units per second
  float Speed() const { return _modifiedSpeed; }
  float RawSpeed() const { return _speed; }
  float OriginalSpeedWithAddition() const { return GroundSpeed(_speed, *this); }
  float LakeSpeedWithAddition() const { return LakeSpeed(_lakeSpeed, *this); }
  // Server only: the new speed applies after `delay` plus the latency of the player's client.
  void ChangeSpeed(float speed, Ticks delay = {});
  void ResetSpeed(Ticks delay = {});
  // Server only: adds to the speed until the hold is destroyed.
  Hold HoldSpeed(const SpeedAdditions& added);

  // Moving
  void Move(const MoveGameInput& input);
  bool IsMoving() const { return _isMoving; }
  // Attacks and dashes count as inputs too, because the client's path is compared with the server's input by
  // input.
  void UpdateLastTickInput(Skelder::Tick tick);
  PlayerState GetCurrentState() const;
  void SyncState(const PlayerState& state);
  void OnServerStateChange(const PlayerState& state);

  // Locks. A new lock never shortens a longer one.
  static constexpr Ticks UntilUnlocked{-1};
  bool IsLocked() const;
  void LockMovement(Ticks ticks);
  void UnlockMovement();  // doesn't end a stun
  // A stunned player can't use its skills either.
  void StunMovement(Ticks ticks);
  Deadline StunnedUntil() const { return _stunMovementUntilTick; }
  uint8_t MovementLocks() const { return _movementLocks; }
  void AddMovementLock() { _movementLocks++; }
  void RemoveMovementLock();
  Hold HoldMovementLock();
  // For an action that the player's client began earlier than the server: moves up to the tick `movedUntil`
  // may still arrive and are accepted.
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
  void StartLocalPlayerCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  struct SpeedModifier {
    Skelder::Tick At;
    float Speed;
  };

  void FollowSnapshots();
  void ApplyDueSpeeds();
  void TrackMoving();
  void OnStun(Deadline until);
  void OnTargetChangeSpeed(Skelder::Tick tick, int16_t newSpeed);

  Synced<Deadline> _lockMovementUntilTick{this};
  Synced<Deadline> _stunMovementUntilTick{this, &MovementController::OnStun};
  Synced<int32_t> _knockBackLock{this};
  Synced<Deadline> _lockKnockBackUntilTick{this};
  // The speed when all planned changes have taken effect, for clients that come later.
  Synced<float> _scheduledSpeed{this};
  TargetRpc<Skelder::Tick, int16_t> TargetChangeSpeed{this, "TargetChangeSpeed",
                                                      &MovementController::OnTargetChangeSpeed};
  // The snapshots correct a player whose push gets lost. A push that arrives late would move it away again.
  Rpc<Vec3, Skelder::Tick, MovementForceType> RpcAddForce{this, "RpcAddForce", &MovementController::AddForce,
                                                          Channel::Unreliable};

  // Set by the template.
  float _speed = 4.2f;
  float _lakeSpeed = 2;
  bool _ignoreKnockBack = false;

  float _modifiedSpeed = 0;  // applies now
  std::deque<SpeedModifier> _changeSpeedTicks;
  SpeedHistory _speedHistory;
  bool _isSwimming = false;

  uint8_t _movementLocks = 0;
  Skelder::Tick _movedUntil;
  Skelder::Tick _lastTickInput;
  Skelder::Tick _lastMoveTickInput{-1000};  // the tick of the last move
  bool _isMoving = false;
  bool _isMovingInSnapshot = false;

  Ref<IMovementControllerObserver> _movementControllerObserver;
  PlayerLatencyController* _latencyController = nullptr;
  HealthController* _healthController = nullptr;
  Ref<Body> _rigidBody;  // null after the player's death

public:
  static constexpr auto Fields = FieldList(Field("Speed", &MovementController::_speed),
                                           Field("LakeSpeed", &MovementController::_lakeSpeed),
                                           Field("IgnoreKnockBack", &MovementController::_ignoreKnockBack));
};

}  // namespace Skelder
