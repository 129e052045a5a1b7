#pragma once

#include <deque>

#include "characters/Health.h"
#include "characters/Inertia.h"
#include "characters/Movement.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class PlayerLatencyController;

// Makes its player slide on ice. The server measures the player's movement and plans the inertia. Server and
// the player's own client apply it from the same tick on.
class InertiaController final : public GameNetworkBehaviour,
                                public IGameFixedUpdateObserver,
                                public IIce,
                                public HealthObserver {
public:
  // How far the inertia has moved this player in total, without its own movement.
  Vec2 Carried() const { return _carried; }
  // Something else has moved the player. The ice must not slow this movement down.
  void OnMovedByOthers(Vec2 way) { _inertiaLastPosition += way; }
  void SetInertiaPercentage(float percentage) { _inertialMultiplier = percentage; }

  void OnEnterIce() override;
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

  // Set by the template.
  int16_t _ticksToUpdate = 1;
  bool _affectedByInertia = true;

  bool _isInEnvironmentWithInertia = false;
  int32_t _ticksUpdateCounter = 0;
  Vec2 _inertiaLastPosition;  // the player's position at the end of the last step
  std::deque<InertiaSchedule> _inertiaQueue;
  InertiaSchedule _inertia;  // applies now
  Vec2 _carried;
  PlayerLatencyController* _latencyController = nullptr;

public:
  static constexpr auto Fields =
      FieldList(Field("TicksToUpdate", &InertiaController::_ticksToUpdate),
                Field("AffectedByInertia", &InertiaController::_affectedByInertia));
};

}  // namespace Skelder
