#pragma once

#include <functional>

#include "core/GameBehaviour.h"
#include "engine/Signal.h"
#include "input/GameInputSystem.h"
#include "input/GameInputs.h"

namespace Skelder {

// Keeps a shot that was released a little early until its weapon is ready. Server and owner keep one each.
class BufferController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  // `weaponReadyIn` is the weapon's own cooldown; the wait may be longer, while a lunge lasts.
  void SetupBuffer(InventorySlotType slot, Ticks waitTime, Ticks weaponReadyIn, std::function<void()> action);
  // The lunge is over: fires as soon as the weapon is ready.
  void ForceRelease();

protected:
  void FixedUpdateLoop() override;

private:
  InventorySlotType _slot = InventorySlotType::None;
  std::function<void()> _action;
  Skelder::Tick _queuedAt, _releaseAfter, _readyAt;
  Connection _forcedUnlock;
};

// A shot released before its weapon is ready. It costs what any other costs: the cooldown runs from the shot.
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
