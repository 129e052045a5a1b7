#pragma once

#include "bots/brains/PlayerBotController.h"
#include "characters/Health.h"

namespace Skelder {

// On a kangaroo: its child comes back through this.
class IKangarooMother {
public:
  virtual ~IKangarooMother() = default;
  // Further away the child gives up what it does.
  virtual float ChildRadius() const = 0;
  // The child is in the pouch again, with what it has fetched. It brings nothing from slot None.
  virtual void HideChild(InventorySlotType slot, const SkillProfile* fetched) = 0;
};

// Runs errands for its mother, one at a time: fetches an item that lies near, or attacks somebody near.
class KangarooChildBotController final : public PlayerBotController, public HealthObserver {
public:
  // Once its object is on the network.
  void SetupKangarooMother(SceneObject& mother);
  bool IsIdle() const { return !_isFetching && !_isUsingWeapon && !_goingSince; }
  bool IsOnMotherArea() const;
  void SetupTargetPlayer(HealthController& player);
  void SetupTargetDroppable(DroppableController& item);
  void DropAndDestroyBot();

  // Nobody revives it: its mother gets another one. Its inventory drops what it has fetched.
  void OnGround(SceneObject*) override { DestroyChildBot(); }
  void OnDied(SceneObject*) override { DestroyChildBot(); }

protected:
  void FixedUpdateLoop() override;
  Node CreateBehaviourTree() override;
  void UpdateBlackboard() override;
  float GetAttackProb() const override { return 1; }

private:
  // The first thing that it carries, its own spear aside
  InventorySlotType CarriedSlot() const;
  bool IsHurt() const;
  void SelectWeapon();
  void RemoveWeapons();
  void ResetChild();
  void Drop();
  void GoToMother();
  void FightTarget();
  void GrabDesiredDroppable();
  void Stroll();
  void DestroyChildBot();

  Ref<SceneObject> _mother;
  Ref<HealthController> _playerTarget;
  Ref<DroppableController> _droppableTarget;
  std::optional<Skelder::Tick> _goingSince;  // when it began to walk back
  bool _isFetching = false, _isUsingWeapon = false;
  bool _isSetup = false;  // false again once it is gone
  Skelder::Tick _nextAttack;
};

}  // namespace Skelder
