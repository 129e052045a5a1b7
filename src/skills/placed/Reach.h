#pragma once

#include "engine/Math.h"

// What traps and eggs have in common.
namespace Skelder {

class SceneObject;

// Server only, before the object is spawned: the owner's team always sees the object.
void ShowToTeam(SceneObject& placed, SceneObject& owner);
// True if the point is inside one of the object's round triggers.
bool IsInCircles(const SceneObject& placed, Vec3 point);

}  // namespace Skelder
