#include "presentation/players/PlayerAppearance.h"

namespace Skelder {

namespace {

// The main player is always visible to itself. Others see it less clearly or not at all.
float OpacityOf(const PlayerFacts& facts) {
  if (facts.IsMain && facts.IsInBarrel) return 0;
  switch (facts.Status) {
    case VisibilityStatus::Visible:
      return 1;
    case VisibilityStatus::PartiallyVisible:
      return facts.IsMain ? 0.75f : 0.5f;
    default:
      return facts.IsMain ? 0.4f : 0;
  }
}

}  // namespace

PlayerAppearance AppearanceOf(const PlayerFacts& facts) {
  PlayerAppearance look;
  look.Opacity = OpacityOf(facts);
  look.Side = facts.IsMain || facts.IsMainsChild ? PlayerSide::Own
              : facts.IsTeammate                 ? PlayerSide::Team
                                                 : PlayerSide::Enemy;
  look.IsDead = facts.IsReallyDead;
  look.IsDown = facts.IsOnGround && !facts.IsReallyDead;
  bool stands = !look.IsDead && !look.IsDown;
  look.ShowsPanel = stands && !facts.IsInsideBuilding && !facts.HasWon;
  look.ShowsAllyCircle = stands && facts.IsTeammate && !facts.IsMain;
  look.NeedsHelp = look.IsDown && facts.IsTeammate;
  look.ShowsThroughWalls = !look.IsDead && !facts.IsInsideBuilding;
  if (!stands) return look;

  if (!facts.IsAnyonesChild) {
    if (facts.IsSeenByShark) {
      look.Warnings.insert(WarningImageType::SHARK_DANGER);
    } else if (facts.IsSeenByGiraffe) {
      look.Warnings.insert(WarningImageType::GIRAFFE_SPECIAL);
    }
  }
  if (facts.IsSeenInvisible) look.Warnings.insert(WarningImageType::CHAMELEON_EYE);
  return look;
}

}  // namespace Skelder
