#include "input/NotifyTeamInputSystem.h"

#include "engine/Template.h"
#include "match/TeamNotificationController.h"

namespace Skelder {

void NotifyTeamInputSystem::ExecutePosNotify() {
  constexpr Ticks Duration(180);
  World& world = Player().GetWorld();
  for (SceneObject* object : world.FindByTag("TeamNotification")) {
    auto* marker = object->Get<TeamNotificationController>();
    if (marker && marker->GetCreatorNetId() == PlayerNetId) marker->Invalidate();
  }
  SceneObject& marker = world.Service<TemplateLibrary>().Create("TeamNotificationController");
  marker.SetPosition(ToVector3(_input.Position));
  marker.Get<TeamNotificationController>()->Setup(PlayerNetId, _input.NotifyType, Duration);
}

}  // namespace Skelder
