#pragma once

#include <vector>

#include "characters/Movement.h"
#include "core/ActionScheduler.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/PlayerOwner.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

class CollisionTriggerController;

struct FireAreaDamageProperties {
  float Radius = 0;
  int16_t Damage = 0;  // each time
  NetId PlayerAttackerId = 0;
  int32_t FireId = 0;  // a player burns only once at a time from the same fire
  int16_t Duration = 0;

  static constexpr auto Fields = FieldList(
      Field("Radius", &FireAreaDamageProperties::Radius), Field("Damage", &FireAreaDamageProperties::Damage),
      Field("PlayerAttackerId", &FireAreaDamageProperties::PlayerAttackerId),
      Field("FireId", &FireAreaDamageProperties::FireId),
      Field("Duration", &FireAreaDamageProperties::Duration));
};

// Burning ground. Everybody except the thrower burns in it, even the thrower's team-mates, and for a moment
// after leaving it.
class FireAreaDamageController final : public GameNetworkBehaviour,
                                       public ICollisionCheckerInterface,
                                       public IPlayerOwner,
                                       public IGameFixedUpdateObserver {
public:
  // Server only, before the object is spawned.
  void SetupAreaDamage(const FireAreaDamageProperties& fireProperties) { _fireProperties = fireProperties; }
  const FireAreaDamageProperties& NetworkFireProperties() const { return _fireProperties; }
  bool IsFiring() const { return Tick() <= End(); }

  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;
  uint32_t GetOwnerId() const override { return _fireProperties->PlayerAttackerId; }

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  Skelder::Tick End() const { return _startTick + Ticks(_fireProperties->Duration); }
  void SetOnFire(SceneObject& player, Skelder::Tick endTick);
  void OnAddFire(Skelder::NetId player, Skelder::Tick endTick);

  Synced<FireAreaDamageProperties> _fireProperties{this};
  Rpc<Skelder::NetId, Skelder::Tick> RpcOnServerAddFire{this, "RpcOnServerAddFire",
                                                        &FireAreaDamageController::OnAddFire};
  Skelder::Tick _startTick;
  bool _isOut = false;
  Connection _onLeave;
};

// On a burning player, until its last fire is out. Water puts out all fires.
class FireDamageController final : public GameBehaviour, public ILake, public IGameFixedUpdateObserver {
public:
  struct FireConfig {
    int32_t FireId = 0;
    NetId PlayerId = 0;  // the player who threw it
    int32_t Damage = 0;
    Skelder::Tick Tick;  // the last tick on which the player burns
  };
  // If the player already burns from this fire, only prolongs it.
  void AddFire(const FireConfig& fire);
  void RemoveFire(int32_t fireId);

  void StartSwimming() override { _fires.clear(); }
  void StopSwimming() override {}

protected:
  void FixedUpdateLoop() override { _damageScheduler.Step(); }

private:
  void InflictDamage();

  std::vector<FireConfig> _fires;
  ActionScheduler _damageScheduler{10, [this] { InflictDamage(); }, 10};
};

}  // namespace Skelder
