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

// The brain of a bot. It runs on the server, beside the components that all players have. About ten times a
// second it looks around and runs its behaviour tree, which then sends the same inputs as a human player
// would. A disabled bot stands still. Derived classes decide when and how an animal uses its special.
class PlayerBotController : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  // Must be called before the component starts, because the behaviour tree is built then.
  void Setup(const BotProfileConfig& profile) { _botProfile = profile; }
  const BotProfileConfig& Profile() const { return _botProfile; }
  // Destroys this component, so that a revival doesn't wake the bot again.
  void OnMatchFinished();
  // The knocked-down team-mate that the bot is about to revive.
  SceneObject* HelpingTeamMember() const { return _helpingTeamMember.Get(); }

protected:
  void AwakeCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

  // Derived classes override these.
  virtual Node CreateBehaviourTree();
  virtual void UpdateBlackboard();  // called before each run of the tree
  virtual void Walk();              // called on each step
  virtual bool IsAValidTarget(const SceneObject& player) const;
  virtual StickerType ChooseSticker();
  virtual bool CheckUseSpecial() { return false; }
  virtual void UseSpecial() {}

  // What the bot knows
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
  // Tries to attack once, but only if the target is of that kind. Attacks on people and on bots have separate
  // cooldowns.
  void AttackTarget(bool attackPlayer);
  void HideAimAction(Ticks pause);
  virtual float GetAttackProb() const;
  // Bots don't know that a special makes weapons reach further.
  virtual bool Reaches(InventorySlotType weapon, float distance) const;
  struct ChargedAim {
    Ticks Length, Pause;
  };
  // Returns how long the bot charges an aim that needs at most `longest`, and how long it then pauses.
  virtual ChargedAim PlanAim(Ticks longest) const;
  // Bots give up the cone that an aim has narrowed, so that the shot scatters over the weapon's whole angle.
  // Otherwise they would hardly ever miss a player who stands still.
  virtual bool KeepsNarrowedCone() const { return false; }
  // Returns the way to the place where the target was so many ticks ago.
  virtual Vec2 RememberedWayTo(const SceneObject& target, int32_t pastTicks) const;
  // Bots aim at the place where their target was this many ticks ago.
  int32_t PastTicksFor(const SceneObject& target) const;

  // Moving. A bot wants to be at least `Border` inside the zone.
  static constexpr float Border = 5;
  void WalkAction();
  void ChangeToRandomClosestPosition();
  BotRules::Field::Pull GetPointToMove() const;
  bool IsRedZoneSafe(Vec3 position, float borderWidth) const;
  bool IsGoingBack();
  void GoToSafeAreaAction();
  // True if the bot notices that a bomb, a trap or a fire reaches it.
  bool CheckIfInDamageableRange();
  void ChangeToRandomPositionAwayFromBomb();
  bool CheckPointInsideBombRange(Vec3 point) const;

  // Applies an input at once.
  void Send(const GameInput& input);

  std::optional<TreeClock> _clock;

private:
  // Returns true if `next` has come, and then sets it to a random time in that range of seconds.
  bool IsDue(Skelder::Tick& next, float fromSeconds, float toSeconds) const;
  bool MayAttack() const;
  bool HasMatchBegun() const;
  bool IsNoticed(const SceneObject& candidate) const;
  bool IsNoticedByItsBarrels(const SceneObject& candidate) const;
  void AddAimAction(Vec3 direction);
  void Shoot(const SceneObject& target, const SkillProfile& skill);
  void DoDynamicAim();
  void StepAside();
  void BlockPathsHere();
  bool IsOwn(const SceneObject& thing) const;
  Vec3 BesideTeam(Vec3 place) const;

  // Items. The bot wants at most one item of each kind.
  enum class Wish { Potion, Weapon, Consumable };
  static Wish KindOfWish(const SkillProfile& item);
  void ChooseItems();
  void ChooseItem(Wish wish, std::span<Collider* const> items);
  bool IsAnyoneElseNear(Vec3 place) const;
  bool HasWish() const;
  bool GrabDesired(Wish wish);

  // Its inventory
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

  // What the last look around has found
  Ref<SceneObject> _target;
  InventorySlotType _equippedWeapon = InventorySlotType::None;
  std::array<Ref<DroppableController>, 3> _wishes;  // one for each kind of wish
  Ref<SceneObject> _helpingTeamMember;

  // When the bot looks around again
  Skelder::Tick _nextTargetScan, _nextItemScan, _nextConsumables, _nextHelp;

  // Attacking
  Skelder::Tick _reactsFrom;  // the bot doesn't attack until its reaction time has passed since then
  Skelder::Tick _notAimUntilTick;
  std::optional<int32_t> _ticksDoingDynamicAim;  // ticks that are left of a charged aim
  InventorySlotType _dynamicSlot = InventorySlotType::None;

  // Moving
  int32_t _walkingTick = 0;  // roughly how many steps the bot has walked since it last chose a place
  Vec3 _lastDir;
  bool _isGoingBack = false;  // the bot is on its way back into the zone
  Vec3 _cameTo;               // the last place where the bot made progress
  int32_t _stepsThere = 0;    // how many steps it has tried to walk on from there
  Vec3 _steppedAsideAt;       // where it last had to step aside, and how often
  int _timesAside = 0;
  Ref<SceneObject> _damageableArea;
};

}  // namespace Skelder
