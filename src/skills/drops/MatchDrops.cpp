#include "skills/drops/MatchDrops.h"

#include "core/CollectionExtensions.h"
#include "core/GameConfig.h"
#include "core/GameCore.h"
#include "match/GameObjectFactory.h"
#include "match/PhysicsHelper.h"
#include "skills/drops/DroppableController.h"
#include "skills/drops/InitialWeaponDrops.h"
#include "skills/drops/SkillGameDrop.h"

namespace Skelder {

void SpawnInitialDrops(World& world, bool isOnboardingMatch) {
  const MatchSetup& match = GameCore::Of(world).Match;
  auto& points = match.GameObjectFactory->Create<InitialWeaponDropsController>(
      isOnboardingMatch ? "OnboardingDroppablePoints" : "DroppablePoints");
  for (const WeaponDrop& drop : points.Roll()) {
    const SkillObject& weapon = match.GameConfig->SkillsConfig.GetFirstSubCategorySkillObject(drop.Category);
    if (auto skill = weapon.GetSkillProfile(drop.Rarity)) SpawnDroppable(world, *skill, drop.Position);
  }
  world.Destroy(&points.GetObject());
}

UniqueDrop ChooseUniqueDrop(World& world, const std::function<bool(Vec3)>& isSafe) {
  constexpr float farthest = 20;
  const MatchSetup& match = GameCore::Of(world).Match;
  SceneObject& points = match.GameObjectFactory->Create("UniqueDroppablePoints");
  std::vector<SkillGameDrop*> safe;
  for (SceneObject* point : points.Children())
    if (auto* drop = point->Get<SkillGameDrop>(); drop && isSafe(point->Position())) safe.push_back(drop);
  UniqueDrop unique;
  if (const SkillGameDrop* drop = CollectionExtensions::RandomOf(world.Simulation, safe)) {
    const SkillsInitialDropsConfig& config = *match.GameConfig->ActualRuleset().InitialDropsConfig;
    unique.Position = PhysicsHelper::GetRandomPointInPlane(world, drop->GetObject().Position(), farthest);
    unique.Skill = drop->GetRandomSkill(config.DefaultSkills, config.Skills->SkillObjects);
  }
  world.Destroy(&points);
  return unique;
}

void UniqueDrop::Spawn(World& world) const {
  if (Skill) SpawnDroppable(world, *Skill, Position);
}

}  // namespace Skelder
