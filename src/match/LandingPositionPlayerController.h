#pragma once

#include <optional>
#include <vector>

#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Walks a player in the lobby along the navigation mesh to the landing point that it has chosen. The server
// sends only the path; it and the player's own client follow it from the same tick on.
class LandingPositionPlayerController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server only. A new target is used at the earliest half a second after the last path was made.
  void UpdatePosition(Vec3 target);
  // Server only: for a player who comes back.
  void SendRestOfPath();
  // The path's points on the ground plane, beginning with the player's position. The signal is raised for
  // each new path.
  const std::vector<Vec2>& Path() const { return _pathPoints; }
  Signal<const std::vector<Vec2>&> OnUpdatePath;

protected:
  void FixedUpdateLoop() override;

private:
  void FollowPath();
  void MakePath();
  void StartPath(const std::vector<Vec2>& path);
  void TakePath(const std::vector<Vec2>& points, Skelder::Tick start);

  TargetRpc<std::vector<Vec2>, Skelder::Tick> TargetRpcUpdatePath{this, "TargetRpcUpdatePath",
                                                                  &LandingPositionPlayerController::TakePath};
  std::vector<Vec2> _pathPoints;
  Skelder::Tick _lastTick;  // when the path began
  size_t _pathIndex = 0;    // the segment that the player is walking on
  float _pathSum = 0;       // the summed length of the segments before it
  std::optional<Vec3> _pointToSet;
};

}  // namespace Skelder
