#pragma once

#include "engine/physics/Collider.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/PlayerOwner.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

// Heals the first team-mate that touches it, or hurts the first enemy. Its owner can walk over it.
class EggLandmineController final : public GameNetworkBehaviour,
                                    public ICollisionCheckerInterface,
                                    public IPlayerOwner,
                                    public ITriggerStayObserver,
                                    public IGameFixedUpdateObserver {
public:
  // Server only, before the object is spawned.
  void Setup(int32_t damage, int32_t heal, SceneObject& owner);
  // Server only: heals or hurts this player, and ends the egg.
  void ActivateEgg(SceneObject& player, bool isAlly);

  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;
  uint32_t GetOwnerId() const override { return _ownerId; }

  void OnTriggerStay(Collider& other) override;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void TakeOnHidingPlaces();
  void OnActivateEgg(bool isAlly);

  Synced<Skelder::NetId> _ownerId{this};
  Rpc<bool> RpcActivateEgg{this, "RpcActivateEgg", &EggLandmineController::OnActivateEgg};

  // Set by the template, in seconds.
  float _delayBeforeStartCheckingForTrigger = 0.5f;
  float _eggDuration = 20;

  Owner _owner;
  int32_t _damage = 0, _heal = 0;
  float _age = 0;
  bool _activated = false;

public:
  static constexpr auto Fields = FieldList(Field("DelayBeforeStartCheckingForTrigger",
                                                 &EggLandmineController::_delayBeforeStartCheckingForTrigger),
                                           Field("EggDuration", &EggLandmineController::_eggDuration));
};

}  // namespace Skelder
