#pragma once

#include <optional>
#include <vector>

#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Walks a lobby player to where it wants to land, along the navigation mesh. Server and owner follow the same
// path from the same tick, so only the path travels.
class LandingPositionPlayerController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server: taken up when the last path is half a second old.
  void UpdatePosition(Vec3 target);
  // Points on the ground plane, the player's own place first.
  Signal<const std::vector<Vec2>&> OnUpdatePath;

protected:
  void FixedUpdateLoop() override;

private:
  void FollowPath();
  void MakePath();
  void TakePath(const std::vector<Vec2>& points, Skelder::Tick start);

  TargetRpc<std::vector<Vec2>, Skelder::Tick> TargetRpcUpdatePath{this, "TargetRpcUpdatePath",
                                                                  &LandingPositionPlayerController::TakePath};
  std::vector<Vec2> _pathPoints;
  Skelder::Tick _lastTick;  // when the path began
  size_t _pathIndex = 0;    // the segment that it walks on...
  float _pathSum = 0;       // ...and the length of those before
  std::optional<Vec3> _pointToSet;
};

}  // namespace Skelder
