#pragma once

#include <string>

#include "engine/SceneObject.h"

namespace Skelder {

class Renderer;
struct SkillObject;
enum class SkillRarity : uint8_t;

// Creates an object that is only there to be seen. If there is no such template, returns null and logs it
// once, because the game can go on without it.
SceneObject* MakeShown(World& world, const std::string& name, SceneObject* parent = nullptr);

// Gives a weapon's model the colour of its rarity, which comes from a picture. Does nothing without a Stage.
void PaintWeapon(Renderer& model, const std::string& picture);

// Creates the model of a skill in a player's hands or on the ground. Returns null if it has none.
SceneObject* MakeSkillModel(const SkillObject& skill, SkillRarity rarity, SceneObject& parent);

// Shows an effect that destroys itself when its last particle is gone.
SceneObject* ShowPassingEffect(World& world, const std::string& name, Vec3 place, Quat rotation = {},
                               SceneObject* parent = nullptr);

}  // namespace Skelder
