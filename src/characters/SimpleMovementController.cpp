#include "characters/SimpleMovementController.h"

namespace Skelder {

namespace {
constexpr int32_t TickIntervalSend = 3;
constexpr float SqrEpsilon = 0.0001f;
}  // namespace

void SimpleMovementController::AwakeCallback() {
  _state = GetCurrentState();
}

void SimpleMovementController::StartCallback() {
  if (IsServer() && IsClient()) SetEnabled(false);
}

SimpleMovementState SimpleMovementController::GetCurrentState() const {
  return {ToVector2(GetObject().Position()), Tick()};
}

void SimpleMovementController::FixedUpdateLoop() {
  if (IsServer()) {
    if (++_tickIntervalCounter < TickIntervalSend) return;
    _tickIntervalCounter = 0;
    SimpleMovementState current = GetCurrentState();
    if ((current.Position() - _state->Position()).SqrLength() > SqrEpsilon) _state = current;
    return;
  }
  // Keep a state at the shown tick while the object rests. It starts from there when it moves again.
  Skelder::Tick shown(TickLerp());
  if (!_serverStates.empty() && _serverStates.back().Tick < shown) {
    _serverStates.push_back(_serverStates.back());
    _serverStates.back().Tick = shown;
  }
}

void SimpleMovementController::UpdateLoop() {
  if (IsServer()) return;
  Skelder::Tick shown(TickLerp());
  while (_serverStates.size() > 1 && _serverStates[1].Tick <= shown) _serverStates.pop_front();
  SimpleMovementState state = _state;
  if (_serverStates.size() > 1) {
    state = SimpleMovementState::InterpolateWithTick(_serverStates[0], _serverStates[1], shown);
  } else if (!_serverStates.empty()) {
    state = _serverStates[0];
  }
  GetObject().SetPosition(ToVector3(state.Position()));
}

}  // namespace Skelder
