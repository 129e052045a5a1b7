#pragma once

#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/SkillTypes.h"

namespace Skelder {

struct BoomerangProperties : Owner {
  NetId TargetNetId = 0;  // 0 without a target
  int32_t AttackId = 0;
  int16_t Damage = 0;
  float BoomerangRadius = 0;
  float Speed = 0;       // units a tick
  float CurveScale = 0;  // how far it swings out to the side, from 0 to 1
  uint8_t Knockback = 0;
  float FollowRange = 0;  // how far the target may stray from where it was aimed at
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

// Flies out to its target, which it follows for a while, and back to wherever its thrower is then. Each
// player that it touches is hurt once; anything else ends it. The server alone flies it.
class BoomerangController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server, before it is spawned
  void SetupBoomerang(const Skelder::BoomerangProperties& properties) { _boomerangProperties = properties; }
  const Skelder::BoomerangProperties& BoomerangProperties() const { return _boomerangProperties; }

  // Where it flies to and where it comes from, as it is now
  Vec3 TargetPosition() const { return ToVector3(_isReturning ? _home : _target); }
  Vec3 FromPosition() const { return ToVector3(_isReturning ? _target : _home); }

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void FollowPlayers();
  bool MoveOn();  // whether it has arrived
  void TurnBack();
  bool Strike();  // whether it has met something that isn't a player

  Synced<Skelder::BoomerangProperties> _boomerangProperties{this};

  Vec2 _home, _target;
  Vec2 _swing;  // added to its direction; it fades
  Ref<SceneObject> _thrower, _targetPlayer;
  bool _isFollowing = true;
  bool _isReturning = false;
};

}  // namespace Skelder
