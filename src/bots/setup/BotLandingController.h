#pragma once

#include "core/GameBehaviour.h"

namespace Skelder {

class LandingController;

// Chooses where a bot lands while it waits in the lobby: near the people of its team, or anywhere if it has
// none.
class BotLandingController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(LandingController& landing);

  Vec3 TargetPosition() const { return _targetPosition; }
  void SetTargetPosition(Vec3 position);
  bool ReachedPosition() const;

protected:
  void AwakeCallback() override { _targetPosition = GetObject().Position(); }
  void FixedUpdateLoop() override;

private:
  void FollowTeam();
  void Wander();

  Ref<LandingController> _landingController;
  Vec3 _targetPosition;
  int32_t _ticksCount = 0;  // ticks since the last decision
  // A bot that has moved once is likely to move again. A bot near the match's unique weapon stays there.
  float _chooseAnotherPointProb = 0.2f, _choosePointNearUniqueProb = 0.2f;
};

}  // namespace Skelder
