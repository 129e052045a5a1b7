#pragma once

#include <functional>
#include <optional>

#include "engine/Math.h"
#include "skills/SkillProfile.h"

// Puts the first items on the ground when a match starts. Server only.
namespace Skelder {

class World;

void SpawnInitialDrops(World& world, bool isOnboardingMatch);

// The one unique item of a match. It is chosen before players join, so that they can be told where it will
// be.
struct UniqueDrop {
  Vec3 Position;
  std::optional<SkillProfile> Skill;  // empty if no item could be chosen

  void Spawn(World& world) const;
};
UniqueDrop ChooseUniqueDrop(World& world, const std::function<bool(Vec3)>& isSafe);

}  // namespace Skelder
