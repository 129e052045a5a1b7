/*
 * Shows a player's mark by creating a notification object at the given place, after ending the
 * marks that the same player made before.
 */
#include "input/NotifyTeamInputSystem.h"

#include "engine/CodeNeeds.h"
#include "match/TeamNotificationController.h"

namespace Skelder {

void NotifyTeamInputSystem::ExecutePosNotify() {
  constexpr Ticks Duration(180);
  World& world = Player().GetWorld();
  // Runs before the new mark is created. Comparing the creator's id leaves the marks of other
  // players alone.
  for (SceneObject* object : world.FindByTag("TeamNotification")) {
    auto* marker = object->Get<TeamNotificationController>();
    if (marker && marker->GetCreatorNetId() == PlayerNetId) marker->Invalidate();
  }
  auto& marker = CreateObject<"TeamNotificationController", TeamNotificationController>(
      world.Service<TemplateLibrary>());
  marker.GetObject().SetPosition(ToVector3(_input.Position));
  marker.Setup(PlayerNetId, _input.NotifyType, Duration);
}

}  // namespace Skelder
