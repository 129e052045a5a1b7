#pragma once

#include <functional>
#include <vector>

#include "engine/view/Window.h"
#include "hud/TeamArrow.h"

namespace Skelder {

struct CharactersConfigObject;

// Keeps a pointer for each team-mate and each mark that the picture doesn't show.
class AwayTeamPlayersViewController final : public Component {
public:
  // Once in each step of the match; the local player may be among its team.
  void SetAwayPlayers(const SceneObject& localPlayer, const std::vector<SceneObject*>& team,
                      const CharactersConfigObject& characters);
  // Objects with a TeamNotificationController
  void SetCurrentNotifications(const SceneObject& localPlayer,
                               const std::vector<SceneObject*>& notifications);

private:
  struct Pointer {
    Ref<SceneObject> To;
    Ref<TeamArrow> Arrow;
  };
  // Leaves a pointer to each of `objects` that is away, and to no other.
  void Point(std::vector<Pointer>& pointers, const SceneObject& localPlayer,
             const std::vector<SceneObject*>& objects,
             const std::function<void(TeamArrow&, SceneObject&)>& setup);

  std::vector<Pointer> _currentAwayPlayers, _currentNotifications;
};

// Whether a place is out of the picture, by its share of the screen's width and height and its distance in
// front of the camera. On the side of a notch it is out once half of the notch hides it.
bool IsPositionAway(Vec3 viewportPoint, float notch, ScreenOrientation orientation);

}  // namespace Skelder
