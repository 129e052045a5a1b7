#pragma once

#include "net/GameNetworkBehaviour.h"
#include "skills/SkillTypes.h"

namespace Skelder {

struct HitData;

// Shows everybody whom its player strikes with its own body: by a lunge, a bite or a leap. The server and the
// player's own client work these out, and the server tells the other clients.
class BlowController final : public GameNetworkBehaviour {
public:
  void Strike(SceneObject& struck, const HitData& hit);
  // The blow of a lunge falls, with or without striking something.
  void Fall(bool hasCollided);

private:
  bool TellsOthers() const { return IsServer() && !IsClient(); }
  void OnRpcStrike(Skelder::NetId struck, int32_t damage, Vec2 direction, SkillCategory category);
  void OnRpcFall(bool hasCollided);

  Rpc<Skelder::NetId, int32_t, Vec2, SkillCategory> RpcStrike{this, "RpcStrike",
                                                              &BlowController::OnRpcStrike};
  Rpc<bool> RpcFall{this, "RpcFall", &BlowController::OnRpcFall};
};

}  // namespace Skelder
