#pragma once

#include <string>

#include "engine/Math.h"

namespace Skelder {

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
};

}  // namespace Skelder
