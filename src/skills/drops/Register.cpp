#include "engine/Template.h"
#include "match/MatchComponents.h"
#include "skills/drops/DropOnDie.h"
#include "skills/drops/DroppableController.h"
#include "skills/drops/InitialWeaponDrops.h"
#include "skills/drops/SkillGameDrop.h"

namespace Skelder {

void RegisterDropComponents(ComponentRegistry& registry) {
  registry.Add<DropOnDieController>();
  registry.Add<DropOnDieRandomRarityController>();
  registry.Add<DroppableController>();
  registry.Add<InitialWeaponDropsController>();
  registry.Add<InitialWeaponDropsRegion>();
  registry.Add<SkillGameDrop>();
}

}  // namespace Skelder
