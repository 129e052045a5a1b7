/*
 * Adds four tester components to the given registry and binds the name "VFX_Gun_Tester.cast" to
 * VFX_Gun_Tester::Cast, which allows one more shot in the current round.
 */
#include "debug/Register.h"

#include "debug/testers/ArenaTestObstaclesGenerator.h"
#include "debug/testers/SkillDropTest.h"
#include "debug/testers/VfxTesters.h"
#include "engine/TemplateCall.h"

namespace Skelder {

void AddDebugComponents(ComponentRegistry& registry) {
  registry.Add<VFX_Gun_Tester>();
  registry.Add<VFX_Projectile_Tester>();
  registry.Add<ArenaTestObstaclesGenerator>();
  registry.Add<SkillDropTest>();
  AddCall(registry, "VFX_Gun_Tester.cast", &VFX_Gun_Tester::Cast);
}

}  // namespace Skelder
