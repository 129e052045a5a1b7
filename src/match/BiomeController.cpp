#include "match/BiomeController.h"

#include "match/BiomeManager.h"

namespace Skelder {

void BiomeController::FixedUpdateLoop() {
  // Check again after so many ticks even if the player hasn't moved: the map can change under it.
  constexpr uint8_t ticksUpdate = 30;
  constexpr float moved = 0.01f;
  _tickCounter++;
  Vec3 position = GetObject().Position();
  if ((position - _lastPosition).SqrLength() <= moved * moved && _tickCounter <= ticksUpdate) return;
  _tickCounter = 0;
  _lastPosition = position;
  BiomeCell previous = std::exchange(_currentBiome, Core().BiomeManager->GetBiome(position));
  if (previous != _currentBiome) TellOfChange(previous, _currentBiome);
}

void BiomeController::TellOfChange(BiomeCell previous, BiomeCell current) {
  SceneObject& player = GetObject();
  auto tell = [&](BiomeCell cell, void (IBiomeTrigger::*operation)(SceneObject&)) {
    SceneObject* target = cell.Id == 0 ? nullptr : Core().BiomeManager->GetTargetObj(cell);
    if (target) target->Each<IBiomeTrigger>([&](IBiomeTrigger& trigger) { (trigger.*operation)(player); });
  };
  tell(previous, &IBiomeTrigger::OnBiomeExit);
  tell(current, &IBiomeTrigger::OnBiomeEnter);
  if (previous.Type != current.Type)
    player.Each<IBiomeObserver>([&](IBiomeObserver& o) { o.OnBiomeChange(previous.Type, current.Type); });
}

}  // namespace Skelder
