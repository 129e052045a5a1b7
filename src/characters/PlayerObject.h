#pragma once

#include "engine/Math.h"

namespace Skelder {

struct CharacterObject;
class SceneObject;
class World;

// A player, bot or guard as an object: the character's template with its numbers. Server and clients make it
// alike; whoever made it says who it is (PlayerController) and gives it to the network.
SceneObject& CreatePlayerObject(World& world, const CharacterObject& character, Vec3 position);

// Lets the items of its loadout act on a player, on this side. Its profile must be there.
void InjectGameplayAttributes(SceneObject& player);

}  // namespace Skelder
