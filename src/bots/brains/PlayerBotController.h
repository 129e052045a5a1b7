#pragma once

#include <array>
#include <optional>
#include <span>

#include "bots/BotConfigObject.h"
#include "bots/brains/BotRules.h"
#include "bots/tree/BehaviourTree.h"
#include "core/GameBehaviour.h"
#include "core/StickerType.h"
#include "skills/inventory/InventorySlotType.h"

namespace Skelder {

class Collider;
class DroppableController;
class GameInput;
class GameInventoryController;
class HealthController;
class MatchReferee;
class PathFindingController;
class RedZoneController;
class SkillProfile;

// Plays the match for a bot, beside the components that it shares with every player, and on the server only.
// About ten times a second it looks around and runs its tree; what it does are the same inputs that people
// make. While it is disabled, the bot stands still. Each animal adds when and how it uses its special.
class PlayerBotController : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  // Before it starts, which is when the tree is built.
  void Setup(const BotProfileConfig& profile) { _botProfile = profile; }
  // It is gone then, so that no revival wakes it again.
  void OnMatchFinished();
  // The downed team-mate that it is going to revive
  SceneObject* HelpingTeamMember() const { return _helpingTeamMember.Get(); }

protected:
  void AwakeCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

  // Derived bots override these.
  virtual Node CreateBehaviourTree();
  virtual void UpdateBlackboard();  // before each pass of the tree
  virtual bool IsAValidTarget(const SceneObject& player) const;
  virtual StickerType ChooseSticker();
  virtual bool CheckUseSpecial() { return false; }
  virtual void UseSpecial() {}

  // What it knows
  const BotProfileConfig& Profile() const { return _botProfile; }
  SceneObject* Target() const { return _target.Get(); }
  Vec3 Position() const { return GetObject().Position(); }
  float DistanceTo(const SceneObject& other) const { return Distance(Position(), other.Position()); }
  Skelder::Random& Random() const { return GetWorld().Simulation; }
  PathFindingController& Path() const { return *_pathFindingController; }
  GameInventoryController& Inventory() const;
  HealthController& Health() const { return *_healthController; }
  MatchReferee* Referee() const;
  uint32_t NetId() const;
  static BotRules::Fighter KindOf(const SceneObject& player);

  void Think();

  // Attacking
  void ChooseTarget();
  void Aim(SceneObject* target, InventorySlotType weapon) { _target = target, _equippedWeapon = weapon; }
  void ChooseEquippedWeapon();
  // One attempt, at people only or at bots only: each has a pace of its own.
  void AttackTarget(bool attackPlayer);
  void HideAimAction(Ticks pause);
  virtual float GetAttackProb() const;
  // Bots aim at where their target was so many ticks ago.
  int32_t PastTicksFor(const SceneObject& target) const;

  // Moving. It feels safe so far from the zone's border.
  static constexpr float Border = 5;
  void WalkAction();
  void ChangeToRandomClosestPosition();
  BotRules::Field::Pull GetPointToMove() const;
  bool IsRedZoneSafe(Vec3 position, float borderWidth) const;
  bool IsGoingBack();
  void GoToSafeAreaAction();
  // Whether it notices that it stands in the reach of somebody's bomb, trap or fire.
  bool CheckIfInDamageableRange();
  void ChangeToRandomPositionAwayFromBomb();
  bool CheckPointInsideBombRange(Vec3 point) const;

  // Carried out at once, as the server's own
  void Send(const GameInput& input);

  std::optional<TreeClock> _clock;

private:
  // True when it is time, and then sets the next one.
  bool IsDue(Skelder::Tick& next, float fromSeconds, float toSeconds) const;
  bool MayAttack() const;
  bool HasMatchBegun() const;
  bool IsNoticed(const SceneObject& candidate) const;
  bool IsNoticedByItsBarrels(const SceneObject& candidate) const;
  void AddAimAction(Vec3 direction);
  void Shoot(const SceneObject& target, const SkillProfile& skill);
  void DoDynamicAim();
  Vec2 RememberedWayTo(const SceneObject& target, int32_t pastTicks) const;
  void StepAside();
  bool IsOwn(const SceneObject& thing) const;
  Vec3 BesideTeam(Vec3 place) const;

  // Items. Of each kind it wants one at most.
  enum class Wish { Potion, Weapon, Consumable };
  static Wish KindOfWish(const SkillProfile& item);
  void ChooseItems();
  void ChooseItem(Wish wish, std::span<Collider* const> items);
  bool IsAnyoneElseNear(Vec3 place) const;
  bool HasWish() const;
  bool GrabDesired(Wish wish);

  // What it carries
  bool HasPotion() const;
  void TryUseConsumables();
  bool UseTrap();
  bool UseShield();
  bool UseBox();
  InventorySlotType SlotOf(SkillSubCategory consumable) const;
  bool UseConsumable(SkillSubCategory consumable);

  // Its team
  bool GoSaveTeamPlayer();
  bool CanSave(const SceneObject& member, std::span<SceneObject* const> team) const;

  BotProfileConfig _botProfile;
  std::optional<BehaviourTree> _behaviourTree;
  PathFindingController* _pathFindingController = nullptr;
  HealthController* _healthController = nullptr;
  Ref<RedZoneController> _redZoneController;

  // The blackboard
  Ref<SceneObject> _target;
  InventorySlotType _equippedWeapon = InventorySlotType::None;
  std::array<Ref<DroppableController>, 3> _wishes;  // by kind
  Ref<SceneObject> _helpingTeamMember;

  // When it looks again
  Skelder::Tick _nextTargetScan, _nextItemScan, _nextConsumables, _nextHelp;

  // Attacking
  Skelder::Tick _reactsFrom;  // its reaction time counts from here
  Skelder::Tick _notAimUntilTick;
  std::optional<int32_t> _ticksDoingDynamicAim;  // left of a charged aim
  InventorySlotType _dynamicSlot = InventorySlotType::None;

  // Moving
  int32_t _walkingTick = 0;  // since it last chose where to wander, roughly
  Vec3 _lastDir;
  bool _isGoingBack = false;  // into the zone
  Vec3 _cameTo;               // where it last got to, and when
  Skelder::Tick _cameAt;
  Ref<SceneObject> _damageableArea;
};

}  // namespace Skelder
