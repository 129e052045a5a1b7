#pragma once

#include "characters/Hit.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/SkillTypes.h"

namespace Skelder {

struct BoomerangProperties : Owner {
  NetId TargetNetId = 0;  // 0 if there is no target
  int32_t AttackId = 0;
  int16_t Damage = 0;
  float BoomerangRadius = 0;
  float Speed = 0;       // units per tick
  float CurveScale = 0;  // how far it flies to the side, from 0 to 1
  uint8_t Knockback = 0;
  float FollowRange = 0;  // how far the target can move away and still be followed
  Skelder::SkillRarity SkillRarity = Skelder::SkillRarity::None;
  Vec2 TargetPosition;

  static constexpr auto Fields = FieldListWith(
      Owner::Fields, Field("TargetNetId", &BoomerangProperties::TargetNetId),
      Field("AttackId", &BoomerangProperties::AttackId), Field("Damage", &BoomerangProperties::Damage),
      Field("BoomerangRadius", &BoomerangProperties::BoomerangRadius),
      Field("Speed", &BoomerangProperties::Speed), Field("CurveScale", &BoomerangProperties::CurveScale),
      Field("Knockback", &BoomerangProperties::Knockback),
      Field("FollowRange", &BoomerangProperties::FollowRange),
      Field("SkillRarity", &BoomerangProperties::SkillRarity),
      Field("TargetPosition", &BoomerangProperties::TargetPosition));
};

// Flies to its target, which it follows for a while, and back to its thrower. Each player that it touches is
// hurt once. Anything else stops it. Only the server moves it.
class BoomerangController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server only, before the object is spawned.
  void SetupBoomerang(const Skelder::BoomerangProperties& properties) { _boomerangProperties = properties; }
  const Skelder::BoomerangProperties& BoomerangProperties() const { return _boomerangProperties; }

  // Where it is flying to, and where it comes from.
  Vec3 TargetPosition() const { return ToVector3(_isReturning ? _home : _target); }
  Vec3 FromPosition() const { return ToVector3(_isReturning ? _target : _home); }

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void FollowPlayers();
  bool MoveOn();  // returns true when it has arrived
  void TurnBack();
  bool Strike();  // returns true if it has hit something other than a player
  HitData HitOn(Vec3 point, Vec3 direction) const;
  void ShowBreak(Skelder::NetId struck, Vec3 place);
  void OnServerCollide(Skelder::NetId struck, Vec2 place);

  Synced<Skelder::BoomerangProperties> _boomerangProperties{this};
  // Tells clients that it has broken on something that isn't a player, so that they show the hit.
  Rpc<Skelder::NetId, Vec2> RpcOnServerCollide{this, "RpcOnServerCollide",
                                               &BoomerangController::OnServerCollide};

  Vec2 _home, _target;
  Vec2 _swing;  // added to its direction, less and less
  Ref<SceneObject> _thrower, _targetPlayer;
  bool _isFollowing = true;
  bool _isReturning = false;
};

}  // namespace Skelder
