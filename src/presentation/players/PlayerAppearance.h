#pragma once

#include <set>

#include "characters/Visibility.h"
#include "presentation/players/PlayerUIRenderer.h"

namespace Skelder {

// The facts about a player and its viewer that decide how the player looks.
struct PlayerFacts {
  // The main player is the own one, or the one that is watched.
  bool IsMain = false, IsTeammate = false, IsMainsChild = false;
  bool IsAnyonesChild = false;  // a kangaroo's
  VisibilityStatus Status = VisibilityStatus::Visible;
  bool IsInBarrel = false, IsInsideBuilding = false;
  bool IsOnGround = false, IsReallyDead = false;
  bool HasWon = false;
  // By special sights, and while it believes itself invisible
  bool IsSeenByShark = false, IsSeenByGiraffe = false, IsSeenInvisible = false;
};

// How it looks.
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
