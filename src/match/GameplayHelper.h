#pragma once

#include <span>
#include <vector>

#include "engine/Layers.h"
#include "engine/Math.h"
#include "engine/Tick.h"

namespace Skelder {

class Collider;
class SceneObject;
class VisibilityController;

// Whom a player sees, and whom its attacks reach.
namespace GameplayHelper {

// The objects within `range` that the viewer sees at least partially, 50 colliders at most. A mask of -1
// stands for items and players.
std::vector<SceneObject*> GetVisibleObjectsInRange(const VisibilityController& visibilityController,
                                                   float range, int32_t mask = -1);

// Of the targets that were in range, in sight and less than `maxAngle` degrees off `dir` at `tick`, the one
// least off it; null when there is none.
SceneObject* GetClosestVisiblePlayerByAngle(const SceneObject& fromPlayer, Vec2 dir, float range,
                                            std::span<Collider* const> targets, float maxAngle, Tick tick);

// Writes the players inside a cone of `angle` degrees in all, where they were at `tick`, into `colliders`,
// and returns how many. There is room for 20.
size_t PlayersInAngle(SceneObject& player, Vec2 direction, float range, float angle, Tick tick,
                      std::span<Collider*> colliders);

}  // namespace GameplayHelper
}  // namespace Skelder
