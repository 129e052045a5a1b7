#pragma once

#include "engine/Math.h"

namespace Skelder {

struct CharacterObject;
class SceneObject;
class World;

// Creates the object of a player, bot or guard from its character's template and numbers. Server and clients
// use the same function. The caller must set its profile (PlayerController) and spawn it.
SceneObject& CreatePlayerObject(World& world, const CharacterObject& character, Vec3 position);

// Applies the effects of the player's loadout items on this side. The player must have its profile.
void InjectGameplayAttributes(SceneObject& player);

}  // namespace Skelder
