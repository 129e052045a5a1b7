#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

class SceneObject;
enum class SkillCategory : int16_t;

// A hit, as the target learns of it.
struct HitData {
  // The pieces of one shot have the same id and count as one hit. Hits with this id always count.
  static constexpr int32_t NoHitId = -1;

  uint32_t AttackerId = 0;  // network id
  int32_t HitId = NoHitId;
  int32_t Damage = 0;  // before the target's components change it
  float KnockBackForce = 0;
  Vec3 Direction;  // of the knock-back
  Vec3 HitPoint;
  float TravelledDistancePercentage = 0;  // how far a projectile had flown, as a share of its range
  Skelder::SkillCategory SkillCategory{};
  bool HasSlow = false;  // only for showing the effect on the target; components of the shooter slow it down
};

// Informed of each hit on its object, on the server and on all clients. Health comes first, then movement,
// then the others.
class IHit {
public:
  virtual ~IHit() = default;
  virtual void OnReceiveHit(const HitData& hit) = 0;
};

// Every hit must go through this function. It informs the target's components, and afterwards the
// AttackReceiverController remembers the hit. So each component sees a new hit as new.
void ReceiveHit(SceneObject& struck, const HitData& hit);

}  // namespace Skelder
