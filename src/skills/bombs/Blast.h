#pragma once

#include <functional>
#include <optional>

#include "characters/Hit.h"
#include "core/Layers.h"
#include "skills/Owner.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// Hurts and pushes everybody around it, but its maker's friends and those behind a wall.
struct Blast {
  Owner Attacker;
  Vec3 Position;
  float Radius = 0;
  int32_t Damage = 0;
  float KnockBack = 0;
  SkillCategory Category = SkillCategory::Bomb;
  LayerMask Walls = MaskOf(Layer::Obstacle);  // it goes over low cover
  std::optional<int32_t> AttackId{};          // its maker's observers hear of each hit under this id

  // On the server; a client only shows the hits. Two blasts at once hurt twice. `hit` gives each its blow.
  void Explode(World& world,
               const std::function<void(SceneObject& struck, const HitData&)>& hit = ReceiveHit) const;
};

}  // namespace Skelder
