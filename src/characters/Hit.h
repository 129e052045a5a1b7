#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

enum class SkillCategory : int16_t;

// One hit, as the struck object learns of it.
struct HitData {
  // The pieces of one shot share an id and count once; a hit with this id always counts.
  static constexpr int32_t NoHitId = -1;

  uint32_t AttackerId = 0;  // network id
  int32_t HitId = NoHitId;
  int32_t Damage = 0;  // before the receiver's modifiers
  float KnockBackForce = 0;
  Vec3 Direction;  // of the push
  Vec3 HitPoint;
  float TravelledDistancePercentage = 0;  // share of its range that a projectile had flown
  Skelder::SkillCategory SkillCategory{};
  bool HasSlow = false;
};

// Told of each hit on its object, on every side, in component order: health, movement, the rest, and last the
// AttackReceiverController, which remembers the hit.
class IHit {
public:
  virtual ~IHit() = default;
  virtual void OnReceiveHit(const HitData& hit) = 0;
};

}  // namespace Skelder
