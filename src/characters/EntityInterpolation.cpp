#include "characters/EntityInterpolation.h"

#include "characters/MovementRules.h"

namespace Skelder {

namespace {
constexpr float ErrorThreshold = 5;
// If the shown player is this far from its real place, a wall probably keeps it there. It must then be moved
// directly.
constexpr float HeldBackFrom = 1;
constexpr int MostStepsHeldBack = 90;
constexpr float InterpolationFactor = 0.3f;  // the share of an error that is corrected in each frame
// The share of a jump in the server's path that is corrected on each fixed step
constexpr float GapFactor = 0.1f;
// Both corrections move the player at most this far; together with its own step this doesn't look like a jump
constexpr float LongestStep = 0.05f;

Vec2 Project(Vec2 v, Vec2 onto) {
  float sqrLength = onto.SqrLength();
  return sqrLength > 0 ? onto * (Dot(v, onto) / sqrLength) : Vec2{};
}
}  // namespace

void EntityInterpolation::OnServerState(const PlayerState& state) {
  if (_serverStateBuffer.back().Tick < state.Tick) _serverStateBuffer.push_back(state);
}

PlayerState EntityInterpolation::GetServerState(Tick tick) const {
  for (size_t i = 1; i < _serverStateBuffer.size(); i++)
    if (tick < _serverStateBuffer[i].Tick)
      return PlayerState::InterpolateWithTick(_serverStateBuffer[i - 1], _serverStateBuffer[i], tick);
  return _serverStateBuffer.back();
}

void EntityInterpolation::OnAfterPhysics(const PlayerState& current, int32_t lerp) {
  Tick now = current.Tick;
  _clientStateBuffer.push_back(current);
  while (_clientStateBuffer.front().Tick < now - Ticks(lerp)) _clientStateBuffer.pop_front();
  _physicsDeltaBuffer.push_back({now, current.Position - _lastBeforePhysics});
  while (_physicsDeltaBuffer.front().At < now - Ticks(2 * lerp)) _physicsDeltaBuffer.pop_front();
}

PlayerState EntityInterpolation::OnFixedStep(PlayerState current, Tick now, int32_t lerp) {
  Tick shown = now - Ticks(lerp);
  // Keep the states just before the shown tick. They are needed while a gap is being closed.
  while (_serverStateBuffer.size() > 1 && _serverStateBuffer[1].Tick <= shown - Ticks(lerp))
    _serverStateBuffer.pop_front();
  PlayerState server = GetServerState(shown), before = GetServerState(shown - Ticks(1));

  // The path jumps when snapshots were late or when the delay has changed. The player then moves on by one
  // tick and catches up little by little.
  _gap += before.Position - _lastServerPosition;
  _lastServerPosition = server.Position;
  Vec2 catchUp = Limited(_gap * GapFactor, LongestStep);
  _gap -= catchUp;
  current.Position += NotShownYet(server.Position - before.Position) + catchUp;
  current.Angle = WrapAngle(current.Angle + DeltaAngle(before.Angle, server.Angle));
  for (PlayerState& state : _clientStateBuffer) state.Position += catchUp;

  _currentError = ErrorOf(current, server, now);
  _currentAngleError = DeltaAngle(current.Angle, server.Angle);
  const float apart = (_currentError + _gap).Length();
  _stepsHeldBack = apart > HeldBackFrom ? _stepsHeldBack + 1 : 0;
  if (apart <= ErrorThreshold && _stepsHeldBack < MostStepsHeldBack) return current;
  _stepsHeldBack = 0;
  _currentError = _gap = {};
  _currentAngleError = 0;
  return server;
}

// Returns the part of the server's movement that local collisions haven't shown yet. Each of their
// displacements counts once.
Vec2 EntityInterpolation::NotShownYet(Vec2 moved) {
  for (Displacement& displacement : _physicsDeltaBuffer) {
    Vec2 common = Project(moved, displacement.Moved);
    if (Dot(common, displacement.Moved) <= 0) continue;
    if (common.SqrLength() > displacement.Moved.SqrLength()) common = displacement.Moved;
    displacement.Moved -= common;
    moved -= common;
  }
  return moved;
}

// Local collisions can be ahead of the server. Only what no recent state explains is an error.
Vec2 EntityInterpolation::ErrorOf(const PlayerState& current, const PlayerState& server, Tick now) const {
  Vec2 error = server.Position - _gap - current.Position;
  for (const PlayerState& state : _clientStateBuffer) {
    Tick mirrored = state.Tick - (now - state.Tick);
    Vec2 difference = GetServerState(mirrored).Position - _gap - state.Position;
    if (difference.SqrLength() < error.SqrLength()) error = difference;
  }
  return error;
}

PlayerState EntityInterpolation::OnFrame(PlayerState current) {
  Vec2 step = Limited(_currentError * InterpolationFactor, LongestStep);
  current.Position += step;
  current.Angle = WrapAngle(current.Angle + _currentAngleError * InterpolationFactor);
  for (PlayerState& state : _clientStateBuffer) state.Position += step;
  _currentError -= step;
  _currentAngleError *= 1 - InterpolationFactor;
  return current;
}

}  // namespace Skelder
