#pragma once

#include <functional>

#include "core/GameBehaviour.h"
#include "engine/Signal.h"
#include "input/GameInputSystem.h"
#include "input/GameInputs.h"

namespace Skelder {

// A shot whose button was released a little early waits here until its weapon is ready. The server and the
// player's client each have one.
class BufferController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  // `weaponReadyIn` is the weapon's cooldown. `waitTime` is longer if a lunge still lasts after that.
  void SetupBuffer(InventorySlotType slot, Ticks waitTime, Ticks weaponReadyIn, std::function<void()> action);
  // Called when a lunge ends early: fires as soon as the weapon is ready.
  void ForceRelease();

protected:
  void FixedUpdateLoop() override;

private:
  InventorySlotType _slot = InventorySlotType::None;
  std::function<void()> _action;
  Skelder::Tick _queuedAt, _releaseAfter, _readyAt;
  Connection _forcedUnlock;
};

// A shot that was released before its weapon was ready. It doesn't save time: the cooldown begins with the
// shot.
class BufferInputSystem final : public GameInputSystemFor<BufferInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;
  bool PreValidate(NetworkErrorType& error) override;
  void PreExecute() override;

protected:
  void ExecuteLogic() override;

private:
  Ticks _waitTime, _weaponReadyIn;
};

}  // namespace Skelder
