#pragma once

#include "engine/Lifetime.h"
#include "match/RedZoneController.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

// The zone for code outside the network. While there is none, every place is safe.
class RedZoneHolder final : public NetworkBehaviourHolder<RedZoneController> {
public:
  // Holds the object's zone once that has started. In a match inside the client both sides bring it.
  void SetupNewRedZone(SceneObject& object) {
    object.Get<RedZoneController>()->AddStartHandler(_lifetime.Bind([this](SceneObject& started) {
      auto* zone = started.Get<RedZoneController>();
      if (zone != Behaviour()) SetBehaviour(zone);
    }));
  }

  Vec3 GetSafePosition() const { return Behaviour() ? Behaviour()->Position() : Vec3{}; }
  float GetSafeRadius() const { return Behaviour() ? Behaviour()->Radius() : 1'000'000; }
  bool IsPositionSafe(Vec3 position) const { return !Behaviour() || Behaviour()->IsPositionSafe(position); }

  // For a match whose zone never shrinks nor hurts.
  void DisableRedZone() {
    AddStartHandler([this] { Behaviour()->SetEnabled(false); });
  }

private:
  Lifetime _lifetime;
};

}  // namespace Skelder
