/*
 * Declares systems that each override just the phase they need, while the base class leaves the
 * others empty.
 */
#pragma once

#include "input/GameInputSystem.h"
#include "input/GameInputs.h"

// The systems that move a player, choose its landing point and show its stickers.
namespace Skelder {

class MoveGameInputSystem final : public GameInputSystemFor<MoveGameInput> {
public:
  MoveGameInputSystem(SceneObject& player, const MoveGameInput& input) : GameInputSystemFor(player, input) {
    // The processor holds the move until this tick. If the tick has already passed, the move is
    // due on the next step.
    ExecutionTick = input.InputTick;
  }
  // Normally one move runs per step. Late ones may run in pairs on every other step: at tick 100,
  // a move for 87 counts as late, one for 88 doesn't.
  bool UniqueByTick() const override { return true; }
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
};

class LandingPositionInputSystem final : public GameInputSystemFor<LandingPositionInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;
  // Changes that arrive together are spread over steps in order of arrival.
  bool UniqueByTick() const override { return true; }
  bool PreValidate(NetworkErrorType& error) override;

protected:
  void ExecuteLogic() override;
};

class LandingStickerGameInputSystem final : public GameInputSystemFor<LandingStickerGameInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;

protected:
  void ExecuteLogic() override;
};

class StickerGameInputSystem final : public GameInputSystemFor<StickerGameInput> {
public:
  using GameInputSystemFor::GameInputSystemFor;

protected:
  void ExecutePosNotify() override;
};

}  // namespace Skelder
