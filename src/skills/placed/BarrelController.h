#pragma once

#include "characters/Health.h"
#include "characters/Hold.h"
#include "characters/MainPlayerHolder.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/PlayerOwner.h"
#include "skills/projectiles/Shot.h"
#include "skills/specials/Special.h"

namespace Skelder {

class BarrelLifespanController;

// A barrel. Those of the arena are solid and can be destroyed. A player's barrel is neither: it follows its
// player and hides it, until the player does something or is hit. The barrel takes the damage of that hit.
class BarrelController final : public GameNetworkBehaviour,
                               public IPlayerOwner,
                               public IGameFixedUpdateObserver,
                               public HealthObserver,
                               public IMainPlayerDependencyInjector {
public:
  // Server only, before the object is spawned: makes it a player's barrel.
  void Setup(SceneObject& ownerPlayer);
  void SetupMainPlayerHolder(MainPlayerHolder& holder) override { _mainPlayerHolder = &holder; }
  // Server only: stops hiding the player, and disappears shortly afterwards.
  void DoUnspawn();

  // 0 for the arena's barrels.
  uint32_t GetOwnerId() const override { return _ownerNetId; }
  void OnGround(SceneObject*) override { DoUnspawn(); }
  void OnDied(SceneObject*) override { DoUnspawn(); }

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;
  void OnDestroy() override { EndLifespan(); }

private:
  void HideOwner();
  void EndLifespan();
  void StopHiding();
  void OnPrepareToDie();

  Synced<Skelder::NetId> _ownerNetId{this};
  Rpc<> RpcPrepareToDie{this, "RpcPrepareToDie", &BarrelController::OnPrepareToDie};

  Ref<SceneObject> _ownerPlayer;
  Hold _hiding;
  Ref<BarrelLifespanController> _barrelLifespanController;
  MainPlayerHolder* _mainPlayerHolder = nullptr;
  bool _isDestroying = false;
};

// On a player who is inside a barrel, on the server only: ends the barrel.
class BarrelLifespanController final : public GameBehaviour,
                                       public IDamageReducer,
                                       public HealthObserver,
                                       public IShootable,
                                       public ISpecialServer {
public:
  void Setup(BarrelController& barrel) { _barrelController = &barrel; }

  // The barrel takes the whole damage of a hit. It doesn't protect from the zone, and the zone doesn't end
  // it.
  int32_t ReduceDamage(int32_t damage, ChangeHealthOrigin origin) override;
  void OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) override;
  void OnGround(SceneObject*) override { End(); }
  void OnDied(SceneObject*) override { End(); }
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t) override { End(); }
  void OnSpecialUsed(SkillSubCategory special) override;

private:
  void End() {
    if (_barrelController) _barrelController->DoUnspawn();
  }
  Ref<BarrelController> _barrelController;
};

}  // namespace Skelder
