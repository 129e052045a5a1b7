#include "characters/Hit.h"

#include "characters/AttackReceiverController.h"

namespace Skelder {

void ReceiveHit(SceneObject& struck, const HitData& hit) {
  struck.Each<IHit>([&](IHit& receiver) { receiver.OnReceiveHit(hit); });
  if (auto* recorder = struck.Get<AttackReceiverController>()) recorder->AddAttack(hit.HitId);
}

}  // namespace Skelder
