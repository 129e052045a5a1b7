#include "characters/InertiaController.h"

#include "characters/MovementRules.h"
#include "characters/PlayerLatencyController.h"

namespace Skelder {

void InertiaController::AwakeCallback() {
  _latencyController = Get<PlayerLatencyController>();
}

void InertiaController::StartCallback() {
  _inertiaLastPosition = ToVector2(GetObject().Position());
}

void InertiaController::OnEnterIce() {
  _isInEnvironmentWithInertia = true;
  if (IsEnabled()) return;
  _inertiaLastPosition = ToVector2(GetObject().Position());
  SetEnabled(true);
}

void InertiaController::FixedUpdateLoop() {
  // a longer step means that the player was put there
  constexpr float farthestStep = 1;
  Vec2 moved = ToVector2(GetObject().Position()) - _inertiaLastPosition;
  if (moved.Length() > farthestStep) OnMovedByOthers(moved);
  if (IsServer() && ++_ticksUpdateCounter >= _ticksToUpdate) {
    _ticksUpdateCounter = 0;
    ScheduleInertia();
  }
  if (IsServer() || IsLocalPlayer()) ApplyInertia();
  _inertiaLastPosition = ToVector2(GetObject().Position());
  // Clients can't sleep, because the server tells them of ice in advance.
  const bool isSliding = _isInEnvironmentWithInertia || _inertia.Enabled || !_inertiaQueue.empty();
  if (!IsClient() && !isSliding) SetEnabled(false);  // until the player enters ice
}

void InertiaController::ScheduleInertia() {
  InertiaSchedule schedule;
  schedule.Tick = Tick() + LeadTicks(_latencyController->LatencyTicks() + 2);
  schedule.Enabled = _affectedByInertia && _isInEnvironmentWithInertia;
  if (schedule.Enabled)
    schedule.Inertia =
        NextInertia(ToVector2(GetObject().Position()) - _inertiaLastPosition, _inertia.Inertia);
  // A player that is off the ice and has been told so needs no further message.
  const InertiaSchedule& last = _inertiaQueue.empty() ? _inertia : _inertiaQueue.back();
  if (!schedule.Enabled && !last.Enabled) return;
  _inertiaQueue.push_back(schedule);
  if (!IsClient()) TargetUpdateInertiaVector(ConnectionToClient(), schedule);
}

void InertiaController::ApplyInertia() {
  bool wasCarried = _inertia.Enabled;
  while (!_inertiaQueue.empty() && _inertiaQueue.front().Tick <= Tick()) {
    _inertia = _inertiaQueue.front();
    _inertiaQueue.pop_front();
  }
  if (!_inertia.Enabled && !wasCarried) return;
  bool slides = false;
  if (_inertia.Enabled) {
    Vec3 before = GetObject().Position();
    Vec3 after =
        ToVector3(Slide(ToVector2(before), _inertiaLastPosition, _inertia.Inertia, _inertialMultiplier));
    _carried += _inertia.Inertia * _inertialMultiplier;
    slides = Distance(before, after) >= 0.01f;
    GetObject().SetPosition(after);
  }
  GetObject().Each<IIce>(
      [&](IIce& observer) { slides ? observer.OnStartSliding() : observer.OnStopSliding(); });
}

}  // namespace Skelder
