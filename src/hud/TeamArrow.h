#pragma once

#include <optional>

#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "input/GameInputs.h"

namespace Skelder {

class Camera;

// A pointer finds its target with the camera of the world, and its own place with that of the interface.
struct PointerCameras {
  const CanvasCamera& Ui;
  const Camera& World;
};

// Where a line crosses the border of a rectangle: at the right, the left, the top or the bottom, whichever is
// found first.
std::optional<Vec2> LineRectIntersection(Vec2 lineStart, Vec2 lineEnd, const Area& rectangle);

// Points from the edge of the screen to a team-mate or a mark that is out of view.
class TeamArrow final : public BoundComponent {
public:
  // A team-mate's
  void Setup(const std::string& charImage);
  // A mark's: it shrinks while the mark's time runs out.
  void SetupNotification(NotifyTeamType type, Ticks ticksDuration);
  void SetPosition(const PointerCameras& cameras, Vec3 localPlayer, Vec3 other, bool isDead);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _playerPic, _pingImage, _circleImage;
  Ref<SceneObject> _upright, _healIndicator;
};

}  // namespace Skelder
