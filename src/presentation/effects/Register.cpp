/*
 * Makes the effect components known to the registry under the names that content uses, together
 * with the methods that content may call on them. RegisterEffectScripts is the single entry point:
 * it adds the shared components itself and hands palettes, arena effects and particle scripts to
 * their own functions.
 */
#include "presentation/effects/Register.h"

#include "engine/TemplateCall.h"
#include "presentation/effects/ArenaCaster.h"
#include "presentation/effects/EffectHelpers.h"
#include "presentation/effects/Palette.h"
#include "presentation/effects/ParticleScripts.h"
#include "presentation/effects/Timeline.h"
#include "presentation/effects/TimerVFX.h"

namespace Skelder {

void RegisterEffectScripts(ComponentRegistry& registry) {
  // The effects come from two artists, who use different names for the same components.
  for (const std::string hand : {"KXE", "WQL"}) {
    // Both names create a KXEMain, so components that look for Get<KXEMain>() also find a timeline
    // that was written as "WQLMain".
    registry.Add<KXEMain>(hand + "Main");
    registry.Add<KXEParticleTimer>(hand + "ParticleTimer");
    registry.Add<KXELooper>(hand + "Looper");
    registry.Add<KXEParticleLight>(hand + "ParticleLight");
  }
  registry.Add<KXELookAtCam>();
  registry.Add<TimerVFX>();
  registry.Add<HitObjectsAnimation>();
  registry.Add<ScaleAnimationController>();
  registry.Add<ScalarUniformAnimator>();
  registry.Add<ParticlesBounce>();
  registry.Add<OpaqueRandomColor>();
  registry.Add<Destructor>();
  registry.Add<DistanceToTarget>();
  registry.Add<PlayRandomRow>();
  registry.Add<AutoRemoveRendererBehaviour>();
  TopPaletteGenerator::RegisterPalettes(registry);
  RegisterArenaEffects(registry);
  RegisterParticleScripts(registry);
  // One class serves three names. "Arrow" gives the component "ArrowHelper" with the calls
  // "ArrowHelper.ShowArrow" and "ArrowHelper.HideArrow".
  for (const std::string held : {"Arrow", "Boomerang", "Spear"}) {
    registry.Add<HeldMeshes>(held + "Helper");
    AddCall(registry, held + "Helper.Show" + held, &HeldMeshes::Show);
    AddCall(registry, held + "Helper.Hide" + held, &HeldMeshes::Hide);
  }
  // The component itself is added in RegisterParticleScripts.
  AddCall(registry, "KXEParticlesGroupRandomInstances.Play", &KXEParticlesGroupRandomInstances::Play);
  AddCall(registry, "TimerVFX.ForceStart", &TimerVFX::ForceStart);
  AddCall(registry, "TimerVFX.ResetTimer", &TimerVFX::ResetTimer);
  AddCall(registry, "ScaleAnimationController.Play", &ScaleAnimationController::Play);
  AddCall(registry, "ScaleAnimationController.Stop", &ScaleAnimationController::Stop);
  AddCall(registry, "Destructor.DoDestroy", &Destructor::DoDestroy);
  AddCall(registry, "PlayRandomRow.PlayARandomParticleRow", &PlayRandomRow::PlayARandomParticleRow);
}

}  // namespace Skelder
