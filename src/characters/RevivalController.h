#pragma once

#include <vector>

#include "core/GameBehaviour.h"

namespace Skelder {

// The players who are reviving a knocked-down team-mate, in the order in which they came, and since when each
// has been close to it. A player who can't revive now, for example because it is down too, starts from zero
// later. The server decides with this, and clients show the progress.
struct Reviver {
  SceneObject* Player;
  Skelder::Tick Since;
};
std::vector<Reviver> RevivingNow(const SceneObject& downed);

// Added by the server to a knocked-down player. Revives it when a team-mate has stood close to it for long
// enough.
class RevivalController final : public GameBehaviour, public IGameFixedUpdateObserver {
protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;
};

}  // namespace Skelder
