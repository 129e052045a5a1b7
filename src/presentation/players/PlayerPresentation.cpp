#include "presentation/players/PlayerPresentation.h"

#include "engine/Template.h"
#include "presentation/aims/SkillHintRenderer.h"
#include "presentation/players/ChameleonRenderer.h"
#include "presentation/players/PlayerRendererController.h"
#include "presentation/players/PlayerSoundController.h"
#include "presentation/players/SpeciesRenderers.h"
#include "presentation/players/TeamNotificationRendererController.h"

namespace Skelder {

void ShowPlayer(SceneObject& player, const MatchOnScreen& screen) {
  player.Add<PlayerRendererController>().Setup(screen);
  player.Add<PlayerSoundController>().Setup(screen);
}

void RegisterPlayerPresentation(ComponentRegistry& registry) {
  registry.Add<PlayerRenderer>();
  registry.Add<SkillHintRenderer>();
  registry.Add<GameplayWorldHUD>();
  registry.Add<PlayerUIRenderer>();
  registry.Add<StickerUIRenderer>();
  registry.Add<WarningHealIndicatorUIRenderer>();
  registry.Add<CharacterRenderer>();
  registry.Add<TurtleRenderer>();
  registry.Add<KangarooRenderer>();
  registry.Add<KangarooChildRenderer>();
  registry.Add<PandaRenderer>();
  registry.Add<PenguinRenderer>();
  registry.Add<LionRenderer>();
  registry.Add<SharkRenderer>();
  registry.Add<GiraffeRenderer>();
  registry.Add<GorillaRenderer>();
  registry.Add<FoxRenderer>();
  registry.Add<GuardRenderer>();
  registry.Add<TeamNotificationRendererController>();
  registry.Add<ChameleonRenderer>();
  registry.Add<InvisibilityCircleRenderer>();
}

}  // namespace Skelder
