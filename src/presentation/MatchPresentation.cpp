/*
 * Decides by the name of a template which functions dress a new match object with pictures and
 * sounds. ShowObject compares the name with the rows of a fixed table and calls the function of
 * each row that fits, handing on the same MatchOnScreen. IsTeammate answers separately, through
 * the match's referee, whether a player is on the main player's side.
 */
#include "presentation/MatchPresentation.h"

#include <string_view>

#include "characters/MainPlayerHolder.h"
#include "match/MatchRefereeHolder.h"
#include "presentation/arena/RedZonePresentation.h"
#include "presentation/bombs/BombPresentation.h"
#include "presentation/drops/DroppablePresentation.h"
#include "presentation/placed/BreakablePresentation.h"
#include "presentation/placed/PlacedSounds.h"
#include "presentation/placed/TrapPresentation.h"
#include "presentation/players/PlayerPresentation.h"
#include "presentation/players/RevivalPresentation.h"
#include "presentation/projectiles/ProjectilePresentation.h"
#include "presentation/specials/SpecialPresentation.h"

namespace Skelder {

namespace {

struct Kind {
  // With a slash at the end the text is a prefix, so "characters/" fits "characters/a/b". Without
  // one the whole name must be equal.
  std::string_view Template;  // a template, or a folder of templates with a slash at the end
  void (*Show)(SceneObject&, const MatchOnScreen&);
};
// Each function adds the renderer and sound controllers for one kind of object. It is in the folder for that
// kind.
constexpr Kind Kinds[] = {
    {"characters/", ShowPlayer},
    {"characters/", ShowRevival},
    {"characters/", ShowSpecials},
    {"DroppableController", ShowDroppable},
    {"ProjectileController", ShowProjectile},
    {"TimeBombInflictDamageController", ShowTimeBomb},
    {"TimeBombMolotovController", ShowTimeBomb},
    {"BombProjectileController", ShowRollingBomb},
    {"BoomerangController", ShowBoomerang},
    {"FireAreaDamageController", ShowFireArea},
    {"BarrelController", ShowBarrel},
    {"DestructibleBoxController", ShowCrate},
    {"DestructibleBoxController", HearCrate},
    {"RedZoneController", ShowRedZone},
    {"TrapController", ShowTrap},
    {"EggLandmineController", ShowEgg},
};

}  // namespace

bool IsTeammate(const MainPlayerHolder& mainPlayer, const PlayerController& player) {
  // There may be no main player at the moment; then nobody counts as a teammate.
  const PlayerController* main = mainPlayer.Behaviour();
  return main && GameCore::Of(player.GetWorld()).Match.RefereeHolder->IsSameTeam(*main, player);
}

void ShowObject(const std::string& templateName, SceneObject& object, const MatchOnScreen& screen) {
  // Doesn't stop at the first fit, because rows may share a template: a character gets three calls
  // and a crate two, in the order of the table.
  for (const Kind& kind : Kinds)
    if (kind.Template.ends_with('/') ? templateName.starts_with(kind.Template)
                                     : templateName == kind.Template)
      kind.Show(object, screen);
}

}  // namespace Skelder
