#pragma once

#include "engine/physics/Collider.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/PlayerOwner.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

class CollisionTriggerController;

// A trap that enemies can't see until one steps into it. A moment later it closes, and holds the player who
// is nearest then.
//
// It has two triggers, one inside the other, and a player who only touches the outer one isn't caught. So it
// counts contacts. It must stand after the CollisionTriggerController in its template, because it has to hear
// of each contact after it.
class TrapController final : public GameNetworkBehaviour,
                             public ICollisionCheckerInterface,
                             public IPlayerOwner,
                             public ITriggerObserver,
                             public IGameFixedUpdateObserver {
public:
  struct Closing {
    bool HasBegun = false;
    Skelder::Tick Activation, InflictDamage;
    static constexpr auto Fields =
        FieldList(Field("HasBegun", &Closing::HasBegun), Field("Activation", &Closing::Activation),
                  Field("InflictDamage", &Closing::InflictDamage));
  };

  // Server only, before the object is spawned.
  void Setup(int32_t damage, Ticks ticksDuration, SceneObject& owner);

  // How far the trap has closed, from 0 to 1.
  float CooldownInflictDamage() const;
  bool IsClosed() const { return _closing->HasBegun && Tick() >= _closing->InflictDamage; }

  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;
  uint32_t GetOwnerId() const override { return _owner.PlayerNetId; }  // only known on the server

  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider&) override {}

protected:
  void FixedUpdateLoop() override;

private:
  bool IsPrey(const Collider& collider) const;
  void ActivateTrap();
  void Close();
  void OnActivate(Vec2 position);

  Synced<Closing> _closing{this};
  Rpc<Vec2> RpcOnActivate{this, "RpcOnActivate", &TrapController::OnActivate};

  Owner _owner;
  Ticks _ticksDuration;
  int32_t _damage = 0;
  bool _hasClosed = false;
};

}  // namespace Skelder
