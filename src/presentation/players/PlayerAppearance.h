#pragma once

#include <set>

#include "characters/Visibility.h"
#include "presentation/players/PlayerUIRenderer.h"

namespace Skelder {

// The facts about a player, and about the one who watches it, that decide how it looks.
struct PlayerFacts {
  // the main player is the client's own, or the one that it watches
  bool IsMain = false, IsTeammate = false, IsMainsChild = false;
  bool IsAnyonesChild = false;  // the child of a kangaroo
  VisibilityStatus Status = VisibilityStatus::Visible;
  bool IsInBarrel = false, IsInsideBuilding = false;
  bool IsOnGround = false, IsReallyDead = false;
  bool HasWon = false;
  // seen by a special sight, or seen although it is invisible
  bool IsSeenByShark = false, IsSeenByGiraffe = false, IsSeenInvisible = false;
};

// How a player looks.
struct PlayerAppearance {
  float Opacity = 1;
  PlayerSide Side = PlayerSide::Enemy;
  bool IsDown = false, IsDead = false;
  bool ShowsPanel = true, ShowsAllyCircle = false, NeedsHelp = false;
  bool ShowsThroughWalls = true;
  std::set<WarningImageType> Warnings;
  bool operator==(const PlayerAppearance&) const = default;
};

PlayerAppearance AppearanceOf(const PlayerFacts& facts);

}  // namespace Skelder
