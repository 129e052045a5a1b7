#include "characters/ReconciliationPath.h"

#include "engine/Numbers.h"

namespace Skelder {

namespace {
constexpr float SqrEpsilon = 0.0001f;
constexpr Ticks ComparedTime(60);
constexpr int32_t MinConsecutiveErrors = 10;
constexpr float PositionThresholdError = 20;
constexpr float InterpolationFactor = 0.1f;

// The worse the link, the longer an error must last before it is believed.
int32_t NeededErrors(int32_t lerp) {
  return RoundUp(static_cast<float>(std::max(0, lerp - 6)) * 0.5f + MinConsecutiveErrors);
}
}  // namespace

bool ReconciliationPath::OnServerState(const PlayerState& server, Tick now, int32_t lerp) {
  if (_lastServerState.Tick >= server.Tick) return false;
  _lastServerState = server;
  while (!_lastStates.empty() && _lastStates.front().Tick + ComparedTime < server.Tick)
    _lastStates.pop_front();
  if (_lastStates.empty()) return false;

  // Of the states that followed the same input, the one nearest to the server's.
  Tick input = server.GetLastTickInput(now);
  const PlayerState* nearest = nullptr;
  Vec2 error;
  for (const PlayerState& state : _lastStates) {
    if (state.GetLastTickInput(now) != input) continue;
    Vec2 difference = server.Position - state.Position;
    if (nearest && difference.SqrLength() >= error.SqrLength()) continue;
    nearest = &state;
    error = difference;
  }
  // What is being closed already is no new error, or each correction would be followed by a second one.
  error -= _stateDiff;
  if (!nearest || error.SqrLength() <= SqrEpsilon) {
    _cumError = {};
    _ticksCounterConsecutiveError = 0;
    return false;
  }

  _cumError += error;
  _ticksCounterConsecutiveError++;
  if (_ticksCounterConsecutiveError < NeededErrors(lerp)) return false;
  Vec2 mean = _cumError / static_cast<float>(_ticksCounterConsecutiveError);
  _cumError = {};
  _ticksCounterConsecutiveError = 0;
  _stateDiff += mean;
  if (_stateDiff.Length() <= PositionThresholdError) return false;
  _stateDiff = {};
  _lastStates.clear();
  return true;
}

Vec2 ReconciliationPath::TakeCorrection() {
  if (_stateDiff == Vec2{}) return {};
  // The last sliver goes in one step.
  Vec2 step = _stateDiff.SqrLength() < SqrEpsilon ? _stateDiff : _stateDiff * InterpolationFactor;
  _stateDiff -= step;
  // The recorded path moves along, so that the same error isn't found again.
  for (PlayerState& state : _lastStates) state.Position += step;
  return step;
}

}  // namespace Skelder
