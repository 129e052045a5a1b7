#pragma once

#include <functional>
#include <vector>

#include "engine/view/Window.h"
#include "hud/TeamArrow.h"

namespace Skelder {

struct CharactersConfigObject;

// Shows a pointer for each team-mate and each mark that is out of the picture.
class AwayTeamPlayersViewController final : public Component {
public:
  // Must be called on each step of the match. `team` may contain the local player.
  void SetAwayPlayers(const SceneObject& localPlayer, const std::vector<SceneObject*>& team,
                      const CharactersConfigObject& characters);
  // Objects with a TeamNotificationController.
  void SetCurrentNotifications(const SceneObject& localPlayer,
                               const std::vector<SceneObject*>& notifications);

private:
  struct Pointer {
    Ref<SceneObject> To;
    Ref<TeamArrow> Arrow;
  };
  // Creates pointers for the objects that are out of the picture, and removes all others.
  void Point(std::vector<Pointer>& pointers, const SceneObject& localPlayer,
             const std::vector<SceneObject*>& objects,
             const std::function<void(TeamArrow&, SceneObject&)>& setup);

  std::vector<Pointer> _currentAwayPlayers, _currentNotifications;
};

// Returns whether a place is out of the picture. `viewportPoint` has its position as shares of the screen's
// width and height, and its distance in front of the camera. On the side of a notch, a place is out of the
// picture when half of the notch hides it.
bool IsPositionAway(Vec3 viewportPoint, float notch, ScreenOrientation orientation);

}  // namespace Skelder
