#pragma once

#include <deque>

#include "characters/Health.h"
#include "characters/Inertia.h"
#include "characters/Movement.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class PlayerLatencyController;

// Lets its player slide on ice. The server measures its movement and schedules the inertia that follows;
// server and owner carry the player along from the same tick on.
class InertiaController final : public GameNetworkBehaviour,
                                public IGameFixedUpdateObserver,
                                public IIce,
                                public HealthObserver {
public:
  // How far the inertia has taken this player in all, its own movement aside.
  Vec2 Carried() const { return _carried; }
  // Somebody else has moved the player by so much: the ice takes no part of it back.
  void OnMovedByOthers(Vec2 way) { _inertiaLastPosition += way; }
  void SetInertiaPercentage(float percentage) { _inertialMultiplier = percentage; }

  void OnEnterIce() override { _isInEnvironmentWithInertia = true; }
  void OnExitIce() override { _isInEnvironmentWithInertia = false; }
  void OnStartSliding() override {}
  void OnStopSliding() override {}

  void OnDied(SceneObject*) override { _affectedByInertia = false; }

protected:
  void AwakeCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void ScheduleInertia();
  void ApplyInertia();
  void OnTargetUpdateInertiaVector(const InertiaSchedule& schedule) { _inertiaQueue.push_back(schedule); }

  Synced<float> _inertialMultiplier{this, 1.f};
  TargetRpc<InertiaSchedule> TargetUpdateInertiaVector{this, "TargetUpdateInertiaVector",
                                                       &InertiaController::OnTargetUpdateInertiaVector};

  // Set by the template
  int16_t _ticksToUpdate = 1;
  bool _affectedByInertia = true;

  bool _isInEnvironmentWithInertia = false;
  int32_t _ticksUpdateCounter = 0;
  Vec2 _inertiaLastPosition;  // at the end of the previous step's pass
  std::deque<InertiaSchedule> _inertiaQueue;
  InertiaSchedule _inertia;  // in force now
  Vec2 _carried;
  PlayerLatencyController* _latencyController = nullptr;

public:
  static constexpr auto Fields =
      FieldList(Field("TicksToUpdate", &InertiaController::_ticksToUpdate),
                Field("AffectedByInertia", &InertiaController::_affectedByInertia));
};

}  // namespace Skelder
