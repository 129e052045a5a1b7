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
  // One for each tick, including the present one. Before the match's clock has started, all have the same
  // tick.
  constexpr size_t history = 241;
  _states.push_back({GetObject().Position(), Tick()});
  if (_states.size() > history) _states.pop_front();
}

Vec3 TimeMachineTransformController::PositionAt(Skelder::Tick tick, bool forceTick) const {
  constexpr Ticks farthest(12);
  if (!Core().IsServer() || _states.empty()) return GetObject().Position();
  if (!forceTick) tick = std::max(tick, _states.back().Tick - farthest);
  auto later = std::upper_bound(_states.begin(), _states.end(), tick,
                                [](Skelder::Tick t, const TransformState& state) { return t < state.Tick; });
  if (later == _states.end()) return _states.back().Position;
  if (later == _states.begin()) return later->Position;
  return TransformState::Interpolate(*std::prev(later), *later, tick).Position;
}

Vec3 TimeMachineTransformController::PositionAt(const SceneObject& object, Skelder::Tick tick,
                                                bool forceTick) {
  const auto* past = object.Get<TimeMachineTransformController>();
  return past ? past->PositionAt(tick, forceTick) : object.Position();
}

}  // namespace Skelder
