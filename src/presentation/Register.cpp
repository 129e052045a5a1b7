/*
 * Fills the registry with the components and calls of the presentation code. Components are added
 * directly or through the register functions of separate areas such as bombs, traps and effects.
 * Calls, which templates use to run a method by its name, come after them.
 */
#include "presentation/Register.h"

#include "engine/TemplateCall.h"
#include "presentation/ArenaGround.h"
#include "presentation/Backdrops.h"
#include "presentation/HitObjectSound.h"
#include "presentation/LandSounds.h"
#include "presentation/SetMaterialParam.h"
#include "presentation/SimpleRotator.h"
#include "presentation/aims/CircleRenderer.h"
#include "presentation/arena/BuildingController.h"
#include "presentation/arena/DoorIndicatorController.h"
#include "presentation/arena/GrassRendererController.h"
#include "presentation/arena/MovingBush.h"
#include "presentation/arena/RedZonePresentation.h"
#include "presentation/bombs/BombPresentation.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/camera/LightingSettings.h"
#include "presentation/camera/PreferredCamera.h"
#include "presentation/camera/ReflectionCamera.h"
#include "presentation/drops/DroppablePresentation.h"
#include "presentation/effects/Register.h"
#include "presentation/placed/BreakablePresentation.h"
#include "presentation/placed/TrapPresentation.h"
#include "presentation/players/PlayerPresentation.h"
#include "presentation/players/RevivalPresentation.h"
#include "presentation/projectiles/ProjectilePresentation.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

// A new component needs a line here or in one of the functions called below, or templates can't
// use it.
void AddPresentationComponents(ComponentRegistry& registry) {
  registry.Add<ArenaGround>();
  registry.Add<Backdrop>();
  registry.Add<BuildingCeilController>();
  registry.Add<BuildingController>();
  registry.Add<DoorIndicatorController>();
  registry.Add<GrassRendererController>();
  registry.Add<MovingBush>();
  registry.Add<HitObjectSound>();
  registry.Add<LandSounds>();
  registry.Add<SetMaterialParam>();
  registry.Add<SimpleRotator>();
  registry.Add<CircleRenderer>();
  registry.Add<GameplayCameraController>();
  registry.Add<LayerCamera>();
  registry.Add<LightingSettings>();
  registry.Add<PreferredCamera>();
  registry.Add<ReflectionCamera>();
  // From here on, each function adds what belongs to its own area, so a component of that area is
  // best added there and not in this list.
  RegisterArenaPresentation(registry);
  RegisterBombPresentation(registry);
  RegisterBreakablePresentation(registry);
  RegisterDropPresentation(registry);
  RegisterEffectScripts(registry);
  RegisterPlayerPresentation(registry);
  RegisterProjectilePresentation(registry);
  RegisterRevivalPresentation(registry);
  RegisterSoundComponents(registry);
  RegisterTrapPresentation(registry);
  // Adds the setters of SetMaterialParam as calls; the component itself is added above.
  AddMaterialActions(registry);
  LightingSettings::AddCalls(registry);
  // Templates refer to this text, so it must stay the same even if the method gets another name.
  // Stop also puts the object back to its first rotation, and a second call changes nothing.
  AddCall(registry, "SimpleRotator.Stop", &SimpleRotator::Stop);
}

}  // namespace Skelder
