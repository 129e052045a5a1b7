#pragma once

#include <vector>

#include "core/GameBehaviour.h"

namespace Skelder {

// Who revives that player just now, in the order of coming, with the tick since which it counts. Time that
// others spend inside never counts. The server decides by this, and clients show how far it is.
struct Reviver {
  SceneObject* Player;
  Skelder::Tick Since;
};
std::vector<Reviver> RevivingNow(const SceneObject& downed);

// On the server, on a player that was knocked down: revives it once a team-mate has stood in it long enough.
class RevivalController final : public GameBehaviour, public IGameFixedUpdateObserver {
protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;
};

}  // namespace Skelder
