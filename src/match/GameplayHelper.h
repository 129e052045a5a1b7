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

// Which objects a player sees, and which players its attacks reach.
namespace GameplayHelper {

// Returns the objects within `range` that the viewer sees at least in part, among 50 colliders at most.
// The mask -1 means items and players.
std::vector<SceneObject*> GetVisibleObjectsInRange(const VisibilityController& visibilityController,
                                                   float range, int32_t mask = -1);

// Returns the target that deviates least from the direction `dir`. Only targets that were within `range`, in
// sight and less than `maxAngle` degrees off at `tick` count. Returns null if there is none.
SceneObject* GetClosestVisiblePlayerByAngle(const SceneObject& fromPlayer, Vec2 dir, float range,
                                            std::span<Collider* const> targets, float maxAngle, Tick tick);

// Finds the players who were inside a cone at `tick`. `angle` is the cone's whole opening in degrees. Writes
// them into `colliders` and returns how many there are, 20 at most.
size_t PlayersInAngle(SceneObject& player, Vec2 direction, float range, float angle, Tick tick,
                      std::span<Collider*> colliders);

}  // namespace GameplayHelper
}  // namespace Skelder
