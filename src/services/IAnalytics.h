#pragma once

#include <string>
#include <string_view>

#include "engine/Math.h"
#include "engine/Tick.h"
#include "services/EventParameters.h"

namespace Skelder {

// A skill that the player has taken up.
struct CollectWeaponEvent {
  std::string MatchId;
  std::string_view Weapon, Rarity;
  Vec2 Position;
  Tick At;
  bool IsSuccess = false;
};

// The game's events. This one keeps them to itself; whoever reports them overrides what it wants to know.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void MetagameFailedToConnect() {}
  virtual void StartLoadingScreen() {}
  virtual void EndLoadingScreen() {}
  // The player has chosen where to land; both on the ground plane.
  virtual void LandingMiniGameAction(const std::string& /*matchId*/, Vec2 /*positionBefore*/,
                                     Vec2 /*positionAfter*/) {}
  virtual void CollectWeapon(const CollectWeaponEvent&) {}
  // Told once: the device doesn't say these values, so that its graphics quality can't be chosen for it.
  virtual void QualityDataError(const EventParameters& /*unknown*/) {}
  // Told once: the device is weaker than any level of graphics quality asks for.
  virtual void BelowMinimumRequirement() {}
};

}  // namespace Skelder
