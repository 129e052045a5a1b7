#pragma once

#include <functional>
#include <optional>

#include "engine/Math.h"
#include "skills/SkillProfile.h"

// Puts the first items on the ground of an arena when a match starts. Server.
namespace Skelder {

class World;

void SpawnInitialDrops(World& world, bool isOnboardingMatch);

// The one special find of a match. It is decided before anybody arrives, so that everybody can be told where
// it will be.
struct UniqueDrop {
  Vec3 Position;
  std::optional<SkillProfile> Skill;  // none when nothing could be drawn

  void Spawn(World& world) const;
};
UniqueDrop ChooseUniqueDrop(World& world, const std::function<bool(Vec3)>& isSafe);

}  // namespace Skelder
