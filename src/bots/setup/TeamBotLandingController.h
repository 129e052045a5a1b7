#pragma once

#include <vector>

#include "core/GameBehaviour.h"

namespace Skelder {

class BotLandingController;
class BotLandingPointsController;
class LandingController;

// Leads a team of bots to one landing place. No match uses it yet: bots choose their landing places one by
// one.
class TeamBotLandingController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(const std::vector<BotLandingController*>& bots, BotLandingPointsController& points,
             LandingController& landing);

protected:
  void FixedUpdateLoop() override;

private:
  void ChoosePoint();

  std::vector<Ref<BotLandingController>> _bots;
  Ref<BotLandingPointsController> _botLandingPointsController;
  Ref<LandingController> _landingController;
  Vec3 _targetPosition;
  bool _alreadyChoosePoint = false;
  float _chooseAnotherPointProb = 0.2f;
};

}  // namespace Skelder
