#pragma once

#include "characters/Health.h"
#include "characters/Hit.h"
#include "characters/Hold.h"
#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

class MatchReferee;
class PlayerController;
class Shield;
struct TeamData;

// The health and shield of whatever can be hurt, and the only place where damage, healing, shields,
// knock-down, death and revival happen. The server decides; clients hold a copy of the record and tell their
// own observers (IHealth) of each change.
//
// In a match of single players a player whose health reaches 0 dies. In a team match it is knocked down: it
// can be revived until the last of its team is down. See docs/players.md.
class HealthController final : public GameNetworkBehaviour, public IHit, public IGameFixedUpdateObserver {
public:
  // Before the object wakes
  void SetBase(int32_t maxHealth, int32_t maxShield) { _baseHealth = maxHealth, _maxShield = maxShield; }

  // State
  int32_t CurrentHealth() const { return _currentHealthData->Health; }
  int32_t MaxHealth() const { return _maxHealth; }
  int32_t CurrentShield() const { return _currentHealthData->Shield; }
  int32_t MaxShield() const { return _maxShield; }
  bool Invincible() const { return _invincibleCount > 0; }
  // Knocked-down players count as dead here.
  bool IsDead() const { return CurrentHealth() < 1 || _isDead; }
  bool IsReallyDead() const { return _isDead; }
  bool IsOnGround() const { return !_isDead && CurrentHealth() == 0; }
  bool IsFullHp() const { return CurrentHealth() >= _maxHealth; }

  // The match's rules for the knocked-down
  const Skelder::TeamData& TeamData() const;

  // The points that a blow would take, without levels, reducers and multipliers. Changes nothing.
  int32_t CalculateTookDamageWithoutMutations(int32_t damage) const;

  // Changes, on the server. Without an attacker neither levels nor shields count.
  void TakeDamage(int32_t damage, SceneObject* attacker, ChangeHealthOrigin origin);
  void Heal(int32_t amount, ChangeHealthOrigin origin);
  void HealPercent(int32_t healPercent, ChangeHealthOrigin origin);
  // Adds to what the consumable shield has left, up to its maximum.
  void SetShield(int32_t protectAmount, ChangeHealthOrigin origin, bool infinite = false);
  void SetMaxHealth(int32_t value);
  void SetMaxHealthBonus(float bonus);
  // Without a rescuer half of the health comes back.
  void Revive(SceneObject* priest);
  bool IsTeamDead() const;

  // Several may hold invincibility at once.
  void SetInvincible(bool invincible);
  Hold HoldInvincible();

  // Damage never takes health below 10.
  bool CantDie = false;

  // For others than the object's own components
  Signal<SceneObject&, SceneObject*> OnDied, OnGround;  // with the attacker, if any
  Signal<SceneObject&> OnRevive;
  Signal<int32_t> OnTookDamage;

  void OnReceiveHit(const HitData& hit) override;

protected:
  void AwakeCallback() override;
  void StartClientCallback() override;
  void FixedUpdateLoop() override;

private:
  MatchReferee* Referee() const;
  uint32_t TeamSize() const;

  int32_t CalculateDamage(int32_t damage, int32_t attackerLevel);
  void Write(int32_t health, ChangeHealthOrigin origin);
  void DropShield();
  void Notify(const HealthData& before, const HealthData& after);
  void OnChangeHealthData(const HealthData& data);

  void KnockDown();
  void Die();
  void ReviveLogic(SceneObject* priest);

  void OnRpcDoDie(uint32_t killerId);
  void OnRpcDoRevive() { ReviveLogic(nullptr); }
  void OnCmdTake300Damage();
  void OnCmdHeal300Damage();

  Synced<int32_t> _maxHealth{this};
  Synced<HealthData> _currentHealthData{this, &HealthController::OnChangeHealthData};
  Rpc<uint32_t> RpcDoDie{this, "RpcDoDie", &HealthController::OnRpcDoDie};
  Rpc<> RpcDoRevive{this, "RpcDoRevive", &HealthController::OnRpcDoRevive};

  // Set by the template
  int32_t _baseHealth = 100;
  int32_t _maxShield = 0;

  float _delayToCheckTeamDead = 0;  // seconds
  float _delayToCheckTeamDeadCount = 0;
  int32_t _invincibleCount = 0;
  bool _isDead = false;
  float _addedColliderRadius = 0;  // while knocked down
  Ref<SceneObject> _killer;        // of the blow that brought health to 0
  Ref<Shield> _shield;             // the consumable one
  PlayerController* _playerController = nullptr;

public:
  // Cheats, obeyed only where they are switched on
  Command<> CmdTake300Damage{this, "CmdTake300Damage", &HealthController::OnCmdTake300Damage};
  Command<> CmdHeal300Damage{this, "CmdHeal300Damage", &HealthController::OnCmdHeal300Damage};

  static constexpr auto Fields = FieldList(Field("MaxHealth", &HealthController::_baseHealth),
                                           Field("MaxShield", &HealthController::_maxShield));
};

}  // namespace Skelder
