#pragma once

#include <vector>

#include "core/GameBehaviour.h"

namespace Skelder {

// Leads a bot along the navigation mesh, from corner to corner. If the bot stands beside the mesh, it is
// first led straight back onto it.
class PathFindingController final : public GameBehaviour {
public:
  // A target close to the last one keeps the present path.
  void SetTarget(Vec3 target);
  Vec3 TargetPosition() const { return _targetPosition; }
  // Leads straight to the target, ignoring obstacles.
  void ForceTarget(Vec3 target);

  // Direction on the ground plane. Its length is 1 along a path, the remaining distance on a forced straight
  // line, and 0 at the end.
  Vec2 GetMoveDirection();
  bool HasPath();
  // False if no way leads to the target. The bot then goes nowhere, or back onto the mesh.
  bool CanReachTarget();
  // In a straight line.
  float DistanceToTarget() const;
  bool CheckHasPath(Vec3 target);

private:
  void UpdatePath();
  // Prefers land to water: the path's cost of water depends on how much slower the animal swims than it runs.
  bool FindPath(Vec3 target, std::vector<Vec3>& path) const;

  bool _hasTarget = false, _canReachTarget = false;
  Vec3 _targetPosition;
  std::vector<Vec3> _path, _pathAux;  // corners, beginning with the start
  size_t _index = 0;                  // the corner to which the bot is walking
  bool _isDirty = true;
  Skelder::Tick _renewAt;
  bool _forceToPoint = false;
  Vec3 _forcedPoint;
};

}  // namespace Skelder
