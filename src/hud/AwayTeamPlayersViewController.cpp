#include "hud/AwayTeamPlayersViewController.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "core/CharactersConfigObject.h"
#include "engine/CodeNeeds.h"
#include "engine/World.h"
#include "engine/view/Stage.h"
#include "match/TeamNotificationController.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

bool IsPositionAway(Vec3 point, float notch, ScreenOrientation orientation) {
  constexpr float side = 0.015f, below = 0.065f, above = 1.045f;
  const bool isLeft = orientation == ScreenOrientation::LandscapeLeft;
  const float left = side - (isLeft ? 0.5f * notch : 0), right = 1 + side - (isLeft ? 0 : 0.5f * notch);
  return point.z <= 0 || point.x > right || point.x < -left || point.y < -below || point.y > above;
}

void AwayTeamPlayersViewController::Point(std::vector<Pointer>& pointers, const SceneObject& localPlayer,
                                          const std::vector<SceneObject*>& objects,
                                          const std::function<void(TeamArrow&, SceneObject&)>& setup) {
  const Camera* eyes = Stage::MainCameraOf(GetWorld());
  if (!eyes) return;
  const PointerCameras cameras{GetObject().GetInParents<Canvas>()->Camera(), *eyes};
  const ScreenSettings screen = ScreenSettings::Of(GetWorld());
  std::vector<Pointer> kept;
  for (SceneObject* object : objects) {
    if (!object || object == &localPlayer ||
        !IsPositionAway(eyes->WorldToViewport(object->Position()), screen.NotchWidthPercentage(),
                        screen.Orientation()))
      continue;
    auto known = std::ranges::find(pointers, object, [](const Pointer& pointer) { return pointer.To.Get(); });
    if (known != pointers.end()) {
      kept.push_back(*known);
      pointers.erase(known);
    } else {
      kept.push_back({object, &CreateObject<"ui/TeamArrow", TeamArrow>(GetWorld().Service<TemplateLibrary>(),
                                                                       &GetObject())});
      setup(*kept.back().Arrow, *object);
    }
    const auto* health = object->Get<HealthController>();
    kept.back().Arrow->SetPosition(cameras, localPlayer.Position(), object->Position(),
                                   health && health->IsDead());
  }
  for (const Pointer& pointer : pointers) GetWorld().Destroy(&pointer.Arrow->GetObject());
  pointers = std::move(kept);
}

void AwayTeamPlayersViewController::SetAwayPlayers(const SceneObject& localPlayer,
                                                   const std::vector<SceneObject*>& team,
                                                   const CharactersConfigObject& characters) {
  Point(_currentAwayPlayers, localPlayer, team, [&](TeamArrow& arrow, SceneObject& mate) {
    arrow.Setup(characters.GetCharIcon(mate.Get<PlayerController>()->PlayerProfile().CharacterKey));
  });
}

void AwayTeamPlayersViewController::SetCurrentNotifications(const SceneObject& localPlayer,
                                                            const std::vector<SceneObject*>& notifications) {
  Point(_currentNotifications, localPlayer, notifications, [](TeamArrow& arrow, SceneObject& mark) {
    const auto* notification = mark.Get<TeamNotificationController>();
    arrow.SetupNotification(notification->Type(), notification->TicksDuration);
  });
}

}  // namespace Skelder
