#include "bots/setup/TeamBotLandingController.h"

#include <algorithm>

#include "bots/setup/BotLandingController.h"
#include "bots/setup/BotMarkers.h"
#include "engine/World.h"
#include "match/LandingController.h"
#include "match/PhysicsHelper.h"
#include "match/RedZoneHolder.h"

namespace Skelder {

void TeamBotLandingController::Setup(const std::vector<BotLandingController*>& bots,
                                     BotLandingPointsController& points, LandingController& landing) {
  _bots.assign(bots.begin(), bots.end());
  _botLandingPointsController = &points;
  _landingController = &landing;
}

void TeamBotLandingController::FixedUpdateLoop() {
  if (_bots.empty()) return;
  World& world = GetWorld();
  if (std::ranges::any_of(_bots, [](const auto& bot) { return !bot; })) return world.Destroy(this);
  if (!_alreadyChoosePoint) return ChoosePoint();
  const auto* zone = world.FindService<RedZoneHolder>();
  if (zone && !zone->IsPositionSafe(_targetPosition)) _alreadyChoosePoint = false;
  if (!std::ranges::all_of(_bots, [](const auto& bot) { return bot->ReachedPosition(); })) return;
  if (world.Simulation.Value() < _chooseAnotherPointProb) {
    _alreadyChoosePoint = false;
    return;
  }
  for (const auto& bot : _bots) world.Destroy(bot.Get());
  world.Destroy(this);
}

void TeamBotLandingController::ChoosePoint() {
  constexpr float NearUniqueProb = 0.2f, NearUnique = 40;
  _alreadyChoosePoint = true;
  if (_landingController && GetWorld().Simulation.Value() < NearUniqueProb) {
    _targetPosition = PhysicsHelper::GetRandomPointInPlane(
        GetWorld(), _landingController->UniqueDropPosition(), NearUnique);
    _chooseAnotherPointProb = 0;
  } else {
    auto place =
        _botLandingPointsController ? _botLandingPointsController->GetRandomLandingPosition() : std::nullopt;
    // Stays where it is if no place is inside the zone
    _targetPosition = place.value_or(GetObject().Position());
  }
  for (const auto& bot : _bots) bot->SetTargetPosition(_targetPosition);
}

}  // namespace Skelder
