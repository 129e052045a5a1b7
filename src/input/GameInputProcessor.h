#pragma once

#include <map>
#include <memory>
#include <vector>

#include "input/GameInputSystem.h"

namespace Skelder {

// Inputs that wait for their tick, in the order in which they arrived. The game core runs those that are due
// on each fixed step.
class GameInputProcessor {
public:
  explicit GameInputProcessor(const GameCore& core) : _core(core) {}

  // An input that is added while others run waits for the next step.
  void AddSystem(std::unique_ptr<GameInputSystem> system);
  void UpdateInputs(Tick now);
  void ClearSystems(NetId player) { _playerInputs.erase(player); }
  void Clear() { _playerInputs.clear(); }

  // Returns a number that identifies an attack in this match.
  int32_t GetNextInputId() { return _inputIdCounter++; }

private:
  struct Waiting {
    std::unique_ptr<GameInputSystem> System;
    uint32_t AddedInPass;
  };
  void ExecuteSystems(NetId player, Tick now);
  void Run(GameInputSystem& system) const;

  const GameCore& _core;
  std::map<NetId, std::vector<Waiting>> _playerInputs;
  uint32_t _passes = 0;
  int32_t _inputIdCounter = 0;
};

}  // namespace Skelder
