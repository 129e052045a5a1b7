#include "match/BiomeController.h"

#include "match/BiomeManager.h"

namespace Skelder {

void BiomeController::StartCallback() {
  _biomeManager = Core().BiomeManager;
}

void BiomeController::FixedUpdateLoop() {
  // The map may change under one who stands still.
  constexpr uint8_t ticksUpdate = 30;
  constexpr float moved = 0.01f;
  _tickCounter++;
  Vec3 position = GetObject().Position();
  if ((position - _lastPosition).SqrLength() <= moved * moved && _tickCounter <= ticksUpdate) return;
  _tickCounter = 0;
  _lastPosition = position;
  _previousBiome = std::exchange(_currentBiome, _biomeManager->GetBiome(position));
  UpdateBiomeTrigger();
}

void BiomeController::UpdateBiomeTrigger() {
  if (_previousBiome == _currentBiome) return;
  SceneObject& player = GetObject();
  auto tell = [&](BiomeCell cell, void (IBiomeTrigger::*operation)(SceneObject&)) {
    SceneObject* target = cell.Id == 0 ? nullptr : _biomeManager->GetTargetObj(cell);
    if (target) target->Each<IBiomeTrigger>([&](IBiomeTrigger& trigger) { (trigger.*operation)(player); });
  };
  BiomeCell previous = _previousBiome, current = _currentBiome;
  tell(previous, &IBiomeTrigger::OnBiomeExit);
  tell(current, &IBiomeTrigger::OnBiomeEnter);
  if (previous.Type != current.Type)
    player.Each<IBiomeObserver>([&](IBiomeObserver& o) { o.OnBiomeChange(previous.Type, current.Type); });
}

}  // namespace Skelder
