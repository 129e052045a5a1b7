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

// The arena's barrels are solid and break. A player's is none of that: it follows its player and hides it,
// until the player is hit, which the barrel takes, or gives itself away.
class BarrelController final : public GameNetworkBehaviour,
                               public IPlayerOwner,
                               public IGameFixedUpdateObserver,
                               public HealthObserver,
                               public IMainPlayerDependencyInjector {
public:
  // Server, before it is spawned: a player's barrel
  void Setup(SceneObject& ownerPlayer);
  void SetupMainPlayerHolder(MainPlayerHolder& holder) override { _mainPlayerHolder = &holder; }
  // Server: it hides nobody any more, and goes shortly after.
  void DoUnspawn();

  // 0 for the arena's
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

// On the server, on the player inside: ends its barrel.
class BarrelLifespanController final : public GameBehaviour,
                                       public IDamageReducer,
                                       public HealthObserver,
                                       public IShootable,
                                       public ISpecialServer {
public:
  void Setup(BarrelController& barrel) { _barrelController = &barrel; }

  // The barrel takes the whole blow. The zone neither harms nor minds it.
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
