#pragma once

namespace Skelder {

// Shows the player's lunge.
class IMelee {
public:
  virtual ~IMelee() = default;
  virtual void OnStartMeleeAttack() = 0;
  virtual void OnHitMeleeAttack(bool hasCollided) = 0;
};

}  // namespace Skelder
