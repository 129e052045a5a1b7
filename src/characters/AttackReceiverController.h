#pragma once

#include <unordered_set>

#include "characters/Hit.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Remembers the hits that its object has received, so that the pieces of one shot hurt and push once.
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
