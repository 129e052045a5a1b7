#pragma once

#include "engine/Lifetime.h"
#include "match/RedZoneController.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

// Gives the rest of the match access to the zone. Without a zone, every place is safe.
class RedZoneHolder final : public NetworkBehaviourHolder<RedZoneController> {
public:
  // Holds the zone of this object once it has started. In a match inside the client, the server's side and
  // the client's side both call this.
  void SetupNewRedZone(SceneObject& object) {
    object.Get<RedZoneController>()->AddStartHandler(_lifetime.Bind([this](SceneObject& started) {
      auto* zone = started.Get<RedZoneController>();
      if (zone != Behaviour()) SetBehaviour(zone);
    }));
  }

  Vec3 GetSafePosition() const { return Behaviour() ? Behaviour()->Position() : Vec3{}; }
  float GetSafeRadius() const { return Behaviour() ? Behaviour()->Radius() : 1'000'000; }
  bool IsPositionSafe(Vec3 position) const { return !Behaviour() || Behaviour()->IsPositionSafe(position); }

  // For matches without a zone, such as the lesson.
  void DisableRedZone() {
    AddStartHandler([this] { Behaviour()->SetEnabled(false); });
  }

private:
  Lifetime _lifetime;
};

}  // namespace Skelder
