#pragma once

#include "net/GameNetworkBehaviour.h"
#include "skills/SkillTypes.h"

namespace Skelder {

struct HitData;

// Shows all clients whom the player strikes with its body, by a lunge, a bite or a leap. The server and the
// player's own client calculate the hits, and the server informs the other clients.
class BlowController final : public GameNetworkBehaviour {
public:
  void Strike(SceneObject& struck, const HitData& hit);
  // Called when the blow of a lunge falls, whether or not it hits something.
  void Fall(bool hasCollided);

private:
  bool TellsOthers() const { return IsServer() && !IsClient(); }
  void OnRpcStrike(Skelder::NetId struck, Vec2 place, int32_t damage, Vec2 direction, SkillCategory category);
  void OnRpcFall(bool hasCollided);

  Rpc<Skelder::NetId, Vec2, int32_t, Vec2, SkillCategory> RpcStrike{this, "RpcStrike",
                                                                    &BlowController::OnRpcStrike};
  Rpc<bool> RpcFall{this, "RpcFall", &BlowController::OnRpcFall};
};

}  // namespace Skelder
