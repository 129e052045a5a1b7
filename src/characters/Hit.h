#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace Skelder {

class SceneObject;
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
  bool HasSlow = false;  // shown on the struck player; the shooter's own components do the slowing
};

// Told of each hit on its object, on every side, in component order: health, movement, the rest.
class IHit {
public:
  virtual ~IHit() = default;
  virtual void OnReceiveHit(const HitData& hit) = 0;
};

// The way in for every hit. Tells the receivers and then lets the object's AttackReceiverController remember
// the hit, so that each of them still finds a new one new.
void ReceiveHit(SceneObject& struck, const HitData& hit);

}  // namespace Skelder
