#pragma once

#include "bots/brains/PlayerBotController.h"
#include "characters/Health.h"

namespace Skelder {

// A kangaroo implements this so that its child can return to it.
class IKangarooMother {
public:
  virtual ~IKangarooMother() = default;
  // If the child is further away than this, it gives up what it is doing and returns.
  virtual float ChildRadius() const = 0;
  // The child has returned to the pouch with the item that it has fetched, if any. `fetched` is null and the
  // slot None if it brings nothing.
  virtual void HideChild(InventorySlotType slot, const SkillProfile* fetched) = 0;
};

// The kangaroo's child. It does one thing at a time for its mother: it fetches an item nearby, or attacks an
// enemy nearby.
class KangarooChildBotController final : public PlayerBotController, public HealthObserver {
public:
  void SetupKangarooMother(SceneObject& mother);
  bool IsIdle() const { return !_isFetching && !_isUsingWeapon && !_goingSince; }
  bool IsOnMotherArea() const;
  void SetupTargetPlayer(HealthController& player);
  void SetupTargetDroppable(DroppableController& item);
  void DropAndDestroyBot();

  // A child that is knocked down dies, because the mother gets a new one. Its inventory drops what it has
  // fetched.
  void OnGround(SceneObject*) override { DestroyChildBot(); }
  void OnDied(SceneObject*) override { DestroyChildBot(); }

protected:
  void FixedUpdateLoop() override;
  Node CreateBehaviourTree() override;
  void UpdateBlackboard() override;
  float GetAttackProb() const override { return 1; }

private:
  // The slot of the first item that it carries, not counting its own spear.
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
  std::optional<Skelder::Tick> _goingSince;  // when it began to walk back to its mother
  bool _isFetching = false, _isUsingWeapon = false;
  bool _isSetup = false;  // false again after its death
  Node _attack;           // strikes at people or at bots, each about once in a second
};

}  // namespace Skelder
