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

// The health and shield of an object that can be damaged. Damage, healing, shields, knock-downs, deaths and
// revivals all happen here. The server decides. Each client has a copy of the record and informs the
// components there (IHealth) of changes.
//
// In a match without teams, a player whose health reaches 0 dies. In a team match it is knocked down, and can
// be revived until its whole team is down. See docs/players.md.
class HealthController final : public GameNetworkBehaviour, public IHit, public IGameFixedUpdateObserver {
public:
  // Must be called before the object wakes.
  void SetBase(int32_t maxHealth, int32_t maxShield) { _baseHealth = maxHealth, _maxShield = maxShield; }

  // State
  int32_t CurrentHealth() const { return _currentHealthData->Health; }
  int32_t MaxHealth() const { return _maxHealth; }
  int32_t CurrentShield() const { return _currentHealthData->Shield; }
  int32_t MaxShield() const { return _maxShield; }
  bool Invincible() const { return _invincibleCount > 0; }
  // True also for knocked-down players.
  bool IsDead() const { return CurrentHealth() < 1 || _isDead; }
  bool IsReallyDead() const { return _isDead; }
  bool IsOnGround() const { return !_isDead && CurrentHealth() == 0; }
  bool IsFullHp() const { return CurrentHealth() >= _maxHealth; }

  // The rules for knocked-down players.
  const Skelder::TeamData& TeamData() const;

  // Returns the damage of a hit before levels, reducers and multipliers are applied. Changes nothing.
  int32_t CalculateTookDamageWithoutMutations(int32_t damage) const;

  // The functions from here on only work on the server. Levels and shields only count if there is an
  // attacker.
  void TakeDamage(int32_t damage, SceneObject* attacker, ChangeHealthOrigin origin);
  // Takes all health, whatever protects the player: its special, a barrel or a shield.
  void Defeat(SceneObject* attacker, ChangeHealthOrigin origin);
  void Heal(int32_t amount, ChangeHealthOrigin origin);
  void HealPercent(int32_t healPercent, ChangeHealthOrigin origin);
  // Adds to the points of the player's present shield, up to the maximum.
  void SetShield(int32_t protectAmount, ChangeHealthOrigin origin, bool infinite = false);
  void SetMaxHealth(int32_t value);
  void SetMaxHealthBonus(float bonus);
  // Without a rescuer, the player gets back half of its health.
  void Revive(SceneObject* priest);
  bool IsTeamDead() const;

  // The player stays invulnerable until all holds are gone.
  void SetInvincible(bool invincible);
  Hold HoldInvincible();

  // Damage then leaves at least 10 points of health.
  bool CantDie = false;

  // For code outside the object. The second argument is the attacker or null.
  Signal<SceneObject&, SceneObject*> OnDied, OnGround;  // the second argument is the attacker or null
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
  void DieWithTeam();
  bool IsForsaken();
  void ReviveLogic(SceneObject* priest);

  void OnRpcDoDie(uint32_t killerId);
  void OnRpcDoRevive() { ReviveLogic(nullptr); }
  void OnCmdTake300Damage();
  void OnCmdHeal300Damage();

  Synced<int32_t> _maxHealth{this};
  Synced<HealthData> _currentHealthData{this, &HealthController::OnChangeHealthData};
  Rpc<uint32_t> RpcDoDie{this, "RpcDoDie", &HealthController::OnRpcDoDie};
  Rpc<> RpcDoRevive{this, "RpcDoRevive", &HealthController::OnRpcDoRevive};

  // Set by the template.
  int32_t _baseHealth = 100;
  int32_t _maxShield = 0;

  float _delayToCheckTeamDead = 0;  // seconds
  float _delayToCheckTeamDeadCount = 0;
  int32_t _invincibleCount = 0;
  bool _isDead = false;
  bool _isDown = false;            // this process treats the player as knocked down
  float _addedColliderRadius = 0;  // how much bigger the collider is while the player is knocked down
  Skelder::Tick _hadHelpAt;        // when a team-mate could last have revived the knocked-down player
  Ref<SceneObject> _killer;        // the attacker whose hit brought the health to 0
  Ref<Shield> _shield;             // the shield from a consumable
  PlayerController* _playerController = nullptr;

public:
  // The server ignores these commands unless cheats are allowed.
  Command<> CmdTake300Damage{this, "CmdTake300Damage", &HealthController::OnCmdTake300Damage};
  Command<> CmdHeal300Damage{this, "CmdHeal300Damage", &HealthController::OnCmdHeal300Damage};

  static constexpr auto Fields = FieldList(Field("MaxHealth", &HealthController::_baseHealth),
                                           Field("MaxShield", &HealthController::_maxShield));
};

}  // namespace Skelder
