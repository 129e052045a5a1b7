#pragma once

#include "net/GameNetworkBehaviour.h"
#include "skills/SkillTypes.h"

namespace Skelder {

struct HitData;

// An explosion's hit on a player, as clients learn of it.
struct BlastHit {
  Skelder::Tick Tick;  // so that each hit differs from the one before
  int16_t Damage = 0;
  Vec2 Direction;
  static constexpr auto Fields = FieldList(Field("Tick", &BlastHit::Tick), Field("Damage", &BlastHit::Damage),
                                           Field("Direction", &BlastHit::Direction));
};

// Shows all clients whom the player strikes with its body, by a lunge, a bite or a leap. The server and the
// player's own client calculate the hits, and the server informs the other clients. In the same way, it shows
// when an explosion hits the player.
class BlowController final : public GameNetworkBehaviour {
public:
  void Strike(SceneObject& struck, const HitData& hit);
  // Called when the blow of a lunge falls, whether or not it hits something.
  void Fall(bool hasCollided);
  // Only the server calculates whom an explosion hits, so it also informs the clients.
  static void ReceiveBlast(SceneObject& struck, const HitData& hit);

private:
  bool TellsOthers() const { return IsServer() && !IsClient(); }
  void OnRpcStrike(Skelder::NetId struck, Vec2 place, int32_t damage, Vec2 direction, SkillCategory category);
  void OnRpcFall(bool hasCollided);
  void OnChangeLastBlast(const BlastHit& hit);

  Rpc<Skelder::NetId, Vec2, int32_t, Vec2, SkillCategory> RpcStrike{this, "RpcStrike",
                                                                    &BlowController::OnRpcStrike};
  Rpc<bool> RpcFall{this, "RpcFall", &BlowController::OnRpcFall};
  // A value and not a call, because it is sent together with the player's health, and only once for all
  // explosions of a step.
  Synced<BlastHit> _lastBlast{this, &BlowController::OnChangeLastBlast};
};

}  // namespace Skelder
