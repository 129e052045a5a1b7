#pragma once

#include <unordered_set>

#include "characters/Hit.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Remembers which hits the object has received. Several pieces of one shot then hurt and push it only once.
class AttackReceiverController final : public Component {
public:
  void AddAttack(int32_t attackId) {
    if (attackId != HitData::NoHitId) _attacksIds.insert(attackId);
  }
  bool AlreadyReceivedAttack(int32_t attackId) const { return _attacksIds.contains(attackId); }

private:
  std::unordered_set<int32_t> _attacksIds;
};

}  // namespace Skelder
