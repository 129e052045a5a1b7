#pragma once

#include <unordered_set>

#include "characters/Hit.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Remembers the hits that its object has received, so that the pieces of one shot hurt and push once. Comes
// after all other hit receivers of its object.
class AttackReceiverController final : public Component, public IHit {
public:
  void AddAttack(int32_t attackId) {
    if (attackId != HitData::NoHitId) _attacksIds.insert(attackId);
  }
  bool AlreadyReceivedAttack(int32_t attackId) const { return _attacksIds.contains(attackId); }
  void OnReceiveHit(const HitData& hit) override { AddAttack(hit.HitId); }

private:
  std::unordered_set<int32_t> _attacksIds;
};

}  // namespace Skelder
