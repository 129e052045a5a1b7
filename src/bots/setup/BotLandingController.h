#pragma once

#include "core/GameBehaviour.h"

namespace Skelder {

class LandingController;

// Looks for a place to land while its bot waits in the lobby: near the people of its team, or anywhere when
// there are none.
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
  int32_t _ticksCount = 0;  // since the last decision
  // Whoever has wandered once goes on with it; near the match's unique weapon it stays.
  float _chooseAnotherPointProb = 0.2f, _choosePointNearUniqueProb = 0.2f;
};

}  // namespace Skelder
