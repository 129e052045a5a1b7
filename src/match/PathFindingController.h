#pragma once

#include <vector>

#include "core/GameBehaviour.h"

namespace Skelder {

// Leads a computer-controlled player along the navigation mesh, corner by corner. One that stands off the
// mesh is first led straight back onto it.
class PathFindingController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  // Hardly moving the target changes nothing.
  void SetTarget(Vec3 target);
  Vec3 TargetPosition() const { return _targetPosition; }
  // Straight there, whatever lies between.
  void ForceTarget(Vec3 target);

  // On the ground plane. Of length 1 along the path; the whole way on a straight one; zero at the end.
  Vec2 GetMoveDirection();
  bool HasPath();
  // As the crow flies.
  float DistanceToTarget() const;
  bool CheckHasPath(Vec3 target);

protected:
  void FixedUpdateLoop() override;

private:
  void UpdatePath();
  // Water costs as much more as its animal swims slower than it runs.
  bool FindPath(Vec3 target, std::vector<Vec3>& path) const;

  bool _hasTarget = false;
  Vec3 _targetPosition;
  std::vector<Vec3> _path, _pathAux;  // corners, the start first
  size_t _index = 0;                  // the corner that it walks to
  bool _isDirty = true;
  int32_t _recalculateCounter = 0;
  bool _forceToPoint = false;
  Vec3 _forcedPoint;
};

}  // namespace Skelder
