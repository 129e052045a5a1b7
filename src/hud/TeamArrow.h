#pragma once

#include <optional>

#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "presentation/players/TeamMark.h"

namespace Skelder {

class Camera;

// The target's position depends on the world's camera, and the pointer's on that of the interface.
struct PointerCameras {
  const CanvasCamera& Ui;
  const Camera& World;
};

// Returns where a line crosses the edge of a rectangle. Looks at the right edge first, then left, top and
// bottom.
std::optional<Vec2> LineRectIntersection(Vec2 lineStart, Vec2 lineEnd, const Area& rectangle);

// Points from the edge of the screen to a team-mate or a mark that is out of the picture.
class TeamArrow final : public BoundComponent {
public:
  // Points to a team-mate.
  void Setup(const std::string& charImage);
  // Points to a mark. The pointer shrinks until the mark's time is over.
  void SetupNotification(NotifyTeamType type, Ticks ticksDuration);
  void SetPosition(const PointerCameras& cameras, Vec3 localPlayer, Vec3 other, bool isDead);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _playerPic, _pingImage, _circleImage;
  Ref<SceneObject> _upright, _healIndicator;
  TeamMarkPictures _pictures;

public:
  static constexpr auto Fields = FieldList(Field("Pictures", &TeamArrow::_pictures));
};

}  // namespace Skelder
