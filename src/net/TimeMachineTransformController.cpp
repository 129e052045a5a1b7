#include "net/TimeMachineTransformController.h"

#include <algorithm>

namespace Skelder {

using TransformState = TimeMachineTransformController::TransformState;

TransformState TransformState::Interpolate(const TransformState& from, const TransformState& to,
                                           Skelder::Tick tick) {
  float between = static_cast<float>((to.Tick - from.Tick).Count);
  float share = between > 0 ? Clamp01(static_cast<float>((tick - from.Tick).Count) / between) : 0;
  return {Skelder::Lerp(from.Position, to.Position, share), tick};
}

void TimeMachineTransformController::FixedUpdateLoop() {
  // One for each tick, the present one included. Before the clock has started all are of the same tick.
  constexpr size_t history = 241;
  _states.push_back({GetObject().Position(), Tick()});
  if (_states.size() > history) _states.pop_front();
}

Vec3 TimeMachineTransformController::PositionAt(Skelder::Tick tick) const {
  auto later = std::upper_bound(_states.begin(), _states.end(), tick,
                                [](Skelder::Tick t, const TransformState& state) { return t < state.Tick; });
  if (later == _states.end()) return _states.back().Position;
  if (later == _states.begin()) return later->Position;
  return TransformState::Interpolate(*std::prev(later), *later, tick).Position;
}

void TimeMachineTransformController::SetStateTransform(Skelder::Tick tick, bool forceTick) {
  constexpr Ticks farthest(12);
  if (!Core().IsServer() || _states.empty()) return;
  if (!forceTick) tick = std::max(tick, _states.back().Tick - farthest);
  _lastState = TransformState{GetObject().Position(), Tick()};
  GetObject().SetPosition(PositionAt(tick));
}

void TimeMachineTransformController::ResetStateTransform() {
  if (!Core().IsServer()) return;
  if (_lastState) {
    GetObject().SetPosition(_lastState->Position);
    _lastState.reset();
  } else if (!_states.empty()) {
    GetObject().SetPosition(_states.back().Position);
  }
}

}  // namespace Skelder
