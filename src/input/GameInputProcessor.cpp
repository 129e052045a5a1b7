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
// On a bad line, a few moves must always wait here, because the next ones can be late. But if a move has been
// left over on each step for this long, the line is better than that, and the player lags behind for nothing.
constexpr int SpareAfterSteps = 30;
}  // namespace

void GameInputProcessor::AddSystem(std::unique_ptr<GameInputSystem> system) {
  auto& inputs = _players[system->PlayerNetId].Inputs;
  if (inputs.size() == MostWaiting) return;
  GameInputSystem& added = *system;
  inputs.push_back({std::move(system), _passes});
  Guarded([&] { added.PreExecute(); });
}

void GameInputProcessor::UpdateInputs(Tick now) {
  _passes++;
  for (auto next = _players.begin(); next != _players.end();) {
    NetId player = next->first;
    ExecuteSystems(player, now);
    next = _players.upper_bound(player);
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

void GameInputProcessor::ExecuteSystems(NetId id, Tick now) {
  std::array<const std::type_info*, MostInAStep> done;
  size_t count = 0;
  auto player = _players.find(id);
  const bool hasSpareMove = player->second.StepsWithSpareMoves >= SpareAfterSteps;
  bool isMoveLeft = false;
  for (size_t i = 0; count < MostInAStep && _core.IsRunning();) {
    auto& inputs = player->second.Inputs;
    if (i >= inputs.size() || inputs[i].AddedInPass == _passes) break;

    const GameInputSystem& system = *inputs[i].System;
    const std::type_info* kind = &typeid(system);
    auto mustWait = [&] {
      if (!system.UniqueByTick()) return false;
      auto sameKind = std::count(done.begin(), done.begin() + count, kind);
      bool catchesUp = hasSpareMove || (system.ExecutionTick < now - HeldUp && _passes % 2 == 0);
      return sameKind >= (catchesUp ? 2 : 1);
    };
    const bool isDue = system.ExecutionTick <= now, isLeftOver = isDue && mustWait();
    isMoveLeft |= isLeftOver;
    if (!isDue || isLeftOver) {
      i++;
      continue;
    }
    done[count++] = kind;
    std::unique_ptr<GameInputSystem> next = std::move(inputs[i].System);
    inputs.erase(inputs.begin() + static_cast<std::ptrdiff_t>(i));
    Guarded([&] { Run(*next); });
    // The input can have removed all that wait for its player.
    player = _players.find(id);
    if (player == _players.end()) return;
  }
  int& spareFor = player->second.StepsWithSpareMoves;
  spareFor = isMoveLeft && !hasSpareMove ? spareFor + 1 : 0;
}

}  // namespace Skelder
