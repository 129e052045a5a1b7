#include "skills/placed/Reach.h"

#include <algorithm>

#include "core/GameCore.h"
#include "engine/physics/Collider.h"
#include "match/MatchRefereeHolder.h"
#include "net/NetworkProximityController.h"
#include "skills/Owner.h"

namespace Skelder {

void ShowToTeam(SceneObject& placed, SceneObject& owner) {
  auto& proximity = *placed.Get<NetworkProximityController>();
  const Owner note = Owner::Of(owner);
  proximity.AddForcedObserver(note.PlayerNetId);
  const MatchReferee* referee = GameCore::Of(placed.GetWorld()).Match.RefereeHolder->MatchReferee();
  if (!referee || note.TeamId == 0) return;
  for (NetId mate : referee->TeamManager.GetTeamUIds(note.TeamId)) proximity.AddForcedObserver(mate);
}

bool IsInCircles(const SceneObject& placed, Vec3 point) {
  float distance = Distance(ToVector2(placed.Position()), ToVector2(point));
  return std::ranges::any_of(placed.GetAll<Collider>(), [&](const Collider* collider) {
    return collider->Shape() == ColliderShape::Circle && distance < collider->Radius();
  });
}

}  // namespace Skelder
