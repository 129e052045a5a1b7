#pragma once

#include <functional>

#include "bots/brains/KangarooChildBotController.h"
#include "engine/Fields.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/drops/ItemChoice.h"

namespace Skelder {

class PlayerController;

// The kangaroo's child: it comes a while after the match has begun, and again a while after it was lost. Its
// mother sends it for the best item around, or else against the healthiest enemy.
class KangarooSpawnerController final : public GameNetworkBehaviour,
                                        public IGameFixedUpdateObserver,
                                        public IKangarooMother {
public:
  bool IsMotherOfChild(const PlayerController& player) const;

  // Server: which errands there are. A child that doesn't fetch things has no collider.
  bool ScanDrops = true, ScanPlayer = true;
  std::function<void(SceneObject& child)> OnSpawnChildCallback;

  float ChildRadius() const override { return _items.Radius; }
  void HideChild(InventorySlotType slot, const SkillProfile* fetched) override;

protected:
  void FixedUpdateLoop() override;

private:
  static constexpr int32_t MatchHasNotBegun = 0, NoChild = -1;

  void WaitForChild(Ticks time);
  void SpawnChild();
  void SendChild();
  DroppableController* GetBestDroppable() const;
  HealthController* GetBestPlayer() const;
  Ticks CooldownInTicks() const { return Ticks::TruncatedFromSeconds(_cooldownInSeconds); }
  void OnChangeChild(int32_t child);

  Synced<int32_t> _childNetId{this, MatchHasNotBegun, &KangarooSpawnerController::OnChangeChild};

  // Set by the template
  ItemWish _items;
  float _cooldownInSeconds = 15;    // the first child takes twice as long
  float _angleToAvoidObjects = 60;  // degrees: what lies in this cone ahead is left to the mother

  Ref<KangarooChildBotController> _child;
  Skelder::Tick _nextChild;
  int32_t _idleSteps = 0;
  bool _spawnedChildOnce = false;  // clients

public:
  static constexpr auto Fields =
      FieldList(Field("Items", &KangarooSpawnerController::_items),
                Field("CooldownInSeconds", &KangarooSpawnerController::_cooldownInSeconds),
                Field("AngleToAvoidObjects", &KangarooSpawnerController::_angleToAvoidObjects));
};

}  // namespace Skelder
