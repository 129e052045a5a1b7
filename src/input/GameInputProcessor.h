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
  void ClearSystems(NetId player) { _players.erase(player); }
  void Clear() { _players.clear(); }

  // Returns a number that identifies an attack in this match.
  int32_t GetNextInputId() { return _inputIdCounter++; }

private:
  struct Waiting {
    std::unique_ptr<GameInputSystem> System;
    uint32_t AddedInPass;
  };
  struct Player {
    std::vector<Waiting> Inputs;
    int StepsWithSpareMoves = 0;  // in a row, on which a move was due but had to wait for the next step
  };
  void ExecuteSystems(NetId id, Tick now);
  void Run(GameInputSystem& system) const;

  const GameCore& _core;
  std::map<NetId, Player> _players;
  uint32_t _passes = 0;
  int32_t _inputIdCounter = 0;
};

}  // namespace Skelder
