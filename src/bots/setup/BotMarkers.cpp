#include "bots/setup/BotMarkers.h"

#include "core/CollectionExtensions.h"
#include "engine/World.h"
#include "match/PhysicsHelper.h"
#include "match/RedZoneHolder.h"

namespace Skelder {

std::vector<BotLandingPoint*> BotLandingPointsController::LandingPoints() const {
  std::vector<BotLandingPoint*> points;
  for (const SceneObject* child : GetObject().Children())
    if (auto* point = child->Get<BotLandingPoint>()) points.push_back(point);
  return points;
}

int32_t BotLandingPointsController::LandingPointsQuantity() const {
  int32_t quantity = 0;
  for (const BotLandingPoint* point : LandingPoints()) quantity += point->Quantity();
  return quantity;
}

BotLandingPoint* BotLandingPointsController::GetRandomLandingPoint() const {
  const auto* zone = GetWorld().FindService<RedZoneHolder>();
  Random& random = GetWorld().Simulation;
  std::vector<BotLandingPoint*> safe;
  float total = 0;
  for (BotLandingPoint* point : LandingPoints()) {
    if (zone && !zone->IsPositionSafe(point->GetObject().Position())) continue;
    safe.push_back(point);
    total += point->Probability();
  }
  float drawn = random.Range(0.f, total);
  for (BotLandingPoint* point : safe) {
    if (drawn < point->Probability()) return point;
    drawn -= point->Probability();
  }
  return CollectionExtensions::RandomOf(random, safe);
}

std::optional<Vec3> BotLandingPointsController::GetRandomLandingPosition() const {
  const BotLandingPoint* point = GetRandomLandingPoint();
  if (!point) return std::nullopt;
  return PhysicsHelper::GetRandomPointInPlane(GetWorld(), point->GetObject().Position(), point->Radius());
}

}  // namespace Skelder
