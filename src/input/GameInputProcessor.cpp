#include "input/GameInputProcessor.h"

#include <algorithm>
#include <array>
#include <typeinfo>

#include "engine/DebugLog.h"
#include "engine/Log.h"

namespace Skelder {

namespace {
constexpr size_t MostInAStep = 5;
// only a client that floods the server reaches this
constexpr size_t MostWaiting = 300;
// Moves that were delayed on the way are caught up with one extra move on every other step. More would look
// like a jump.
constexpr Ticks HeldUp(12);
}  // namespace

void GameInputProcessor::AddSystem(std::unique_ptr<GameInputSystem> system) {
  auto& inputs = _playerInputs[system->PlayerNetId];
  if (inputs.size() == MostWaiting) return;
  GameInputSystem& added = *system;
  inputs.push_back({std::move(system), _passes});
  Guarded([&] { added.PreExecute(); });
}

void GameInputProcessor::UpdateInputs(Tick now) {
  _passes++;
  for (auto next = _playerInputs.begin(); next != _playerInputs.end();) {
    NetId player = next->first;
    ExecuteSystems(player, now);
    next = _playerInputs.upper_bound(player);
  }
}

// A client always shows what the server has decided, even if its own copy of the player isn't up to date.
void GameInputProcessor::Run(GameInputSystem& system) const {
  auto error = NetworkErrorType::None;
  bool isValid = system.Validate(error);
  bool canExecute = isValid || (error != NetworkErrorType::GameObjectNull && !_core.IsServer());
  if (canExecute) return system.Execute();
  if (!IsDebugLogged()) return;
  LogDebug("Player " + std::to_string(system.PlayerNetId) + "'s " + TypeName(typeid(system)) +
           " was refused when it was due: " + system.Refusal());
}

// Look the player's inputs up again in each round: a running input can add to them or remove them all.
void GameInputProcessor::ExecuteSystems(NetId player, Tick now) {
  std::array<const std::type_info*, MostInAStep> done;
  size_t count = 0;
  for (size_t i = 0; count < MostInAStep && _core.IsRunning();) {
    auto found = _playerInputs.find(player);
    if (found == _playerInputs.end()) return;
    auto& inputs = found->second;
    if (i >= inputs.size() || inputs[i].AddedInPass == _passes) return;

    const GameInputSystem& system = *inputs[i].System;
    const std::type_info* kind = &typeid(system);
    auto isDue = [&] {
      if (system.ExecutionTick > now) return false;
      if (!system.UniqueByTick()) return true;
      auto sameKind = std::count(done.begin(), done.begin() + count, kind);
      bool catchesUp = system.ExecutionTick < now - HeldUp && _passes % 2 == 0;
      return sameKind < (catchesUp ? 2 : 1);
    };
    if (!isDue()) {
      i++;
      continue;
    }
    done[count++] = kind;
    std::unique_ptr<GameInputSystem> next = std::move(inputs[i].System);
    inputs.erase(inputs.begin() + static_cast<std::ptrdiff_t>(i));
    Guarded([&] { Run(*next); });
  }
}

}  // namespace Skelder
