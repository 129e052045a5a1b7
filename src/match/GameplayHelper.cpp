#include "match/GameplayHelper.h"

#include <array>

#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/physics/CollisionSpace.h"
#include "net/TimeMachineTransformController.h"

namespace Skelder::GameplayHelper {

std::vector<SceneObject*> GetVisibleObjectsInRange(const VisibilityController& visibilityController,
                                                   float range, int32_t mask) {
  constexpr LayerMask standard = MaskOf(Layer::Droppable) | MaskOf(Layer::Player);
  SceneObject& viewer = visibilityController.GetObject();
  std::array<Collider*, 50> found;
  size_t count =
      CollisionSpace::Of(viewer.GetWorld())
          .Overlap(viewer.Position(), range, mask == -1 ? standard : static_cast<LayerMask>(mask), found);
  std::vector<SceneObject*> visible;
  for (Collider* collider : std::span(found).first(count)) {
    SceneObject& object = collider->GetObject();
    auto* visibility = object.Get<VisibilityController>();
    if (visibility && visibility->IsVisibleBy(&visibilityController) != VisibilityStatus::Invisibile)
      visible.push_back(&object);
  }
  return visible;
}

SceneObject* GetClosestVisiblePlayerByAngle(const SceneObject& fromPlayer, Vec2 dir, float range,
                                            std::span<Collider* const> targets, float maxAngle, Tick tick) {
  const auto* viewer = fromPlayer.Get<VisibilityController>();
  const CollisionSpace& space = CollisionSpace::Of(fromPlayer.GetWorld());
  SceneObject* closest = nullptr;
  float bestAngle = 181;
  for (Collider* target : targets) {
    SceneObject& object = target->GetObject();
    Vec3 place = TimeMachineTransformController::PositionAt(object, tick);
    Vec3 way = place - fromPlayer.Position();
    if (&object == &fromPlayer || way.SqrLength() > range * range) continue;
    auto* visibility = object.Get<VisibilityController>();
    if (visibility && visibility->IsVisibleBy(viewer, place) == VisibilityStatus::Invisibile) continue;
    float angle = AngleBetween(dir, ToVector2(way));
    if (angle >= maxAngle || angle >= bestAngle) continue;
    constexpr LayerMask walls = MaskOf(Layer::ObstacleBombPass) | MaskOf(Layer::Obstacle);
    if (space.Ray(fromPlayer.Position(), way, way.Length(), walls)) continue;
    bestAngle = angle;
    closest = &object;
  }
  return closest;
}

size_t PlayersInAngle(SceneObject& player, Vec2 direction, float range, float angle, Tick tick,
                      std::span<Collider*> colliders) {
  // Search a wider circle: a player who was in range at that tick may have left it since.
  constexpr float margin = 1.5f;
  std::array<Collider*, 20> found;
  size_t near = CollisionSpace::Of(player.GetWorld())
                    .Overlap(player.Position(), range * margin, MaskOf(Layer::Player), found);
  size_t count = 0;
  for (Collider* collider : std::span(found).first(near)) {
    SceneObject& object = collider->GetObject();
    if (&object == &player || count == colliders.size()) continue;
    Vec3 offset = TimeMachineTransformController::PositionAt(object, tick) - player.Position();
    if (offset.SqrLength() <= range * range && AngleBetween(direction, ToVector2(offset)) <= angle / 2)
      colliders[count++] = collider;
  }
  return count;
}

}  // namespace Skelder::GameplayHelper
