#pragma once

#include <string>

#include "engine/SceneObject.h"

namespace Skelder {

class Renderer;
struct SkillObject;
enum class SkillRarity : uint8_t;

// Makes an object from a template that only shows something. Null, and told once, when there is none of that
// name: what lacks its picture is still played with.
SceneObject* MakeShown(World& world, const std::string& name, SceneObject* parent = nullptr);

// Gives a weapon's model the colour of its rarity, which lies in a picture. Without a Stage nothing happens.
void PaintWeapon(Renderer& model, const std::string& picture);

// A skill as it looks in hand and on the ground, or null
SceneObject* MakeSkillModel(const SkillObject& skill, SkillRarity rarity, SceneObject& parent);

// An effect that goes by itself once its last particle has gone: a blow, a puff.
SceneObject* ShowPassingEffect(World& world, const std::string& name, Vec3 place, Quat rotation = {},
                               SceneObject* parent = nullptr);

}  // namespace Skelder
