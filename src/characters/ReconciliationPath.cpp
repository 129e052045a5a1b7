#include "characters/ReconciliationPath.h"

#include "characters/MovementRules.h"

namespace Skelder {

namespace {
constexpr float SqrEpsilon = 0.0001f;
constexpr Ticks ComparedTime(60);
constexpr Ticks RestTime(45);  // on a fast connection, hardly more than this much of the path is kept
constexpr float PositionThresholdError = 20;
constexpr float InterpolationFactor = 0.1f;
constexpr float LongestStep = 0.08f;  // with the player's own step, this doesn't look like a jump yet
constexpr float FarOff = 6;           // from here on, a jump can't be avoided
// If the two places of the player are this far apart after a correction, a wall lies between them and undoes
// it.
constexpr float HeldApartFrom = 0.3f;
constexpr int MostSnapshotsApart = 40;
}  // namespace

bool ReconciliationPath::OnServerState(const PlayerState& server) {
  if (server.Tick <= _lastServerTick) return false;
  _lastServerTick = server.Tick;
  while (!_lastStates.empty() && _lastStates.front().State.Tick + ComparedTime < server.Tick)
    _lastStates.pop_front();
  if (_lastStates.empty()) return false;

  // The recorded path has been moved by all corrections so far, so this is what is still wrong.
  if (auto difference = DifferenceTo(server)) {
    _stateDiff = *difference;
    _snapshotsApart = difference->Length() > HeldApartFrom ? _snapshotsApart + 1 : 0;
  }
  if (_stateDiff.Length() <= PositionThresholdError && _snapshotsApart < MostSnapshotsApart) return false;
  _stateDiff = {};
  _snapshotsApart = 0;
  _lastStates.clear();
  return true;
}

// Returns how far the server's position is from the client's position at the same tick and after the same
// input.
std::optional<Vec2> ReconciliationPath::DifferenceTo(const PlayerState& server) const {
  const PlayerState &oldest = _lastStates.front().State, &newest = _lastStates.back().State;
  // If the player has stood still for a while, the server has received all inputs. It may have refused the
  // last ones, so no state would have the same input.
  bool hasRested = oldest.HasSameInput(newest) && newest.Tick - oldest.Tick >= RestTime;
  for (auto step = _lastStates.rbegin(); step != _lastStates.rend(); ++step)
    if (step->State.Tick < server.Tick && (hasRested || step->State.HasSameInput(server)))
      return server.Position - (step->State.Position + CarriedUntil(server.Tick - Ticks(1)) - step->Carried);
  return std::nullopt;
}

Vec2 ReconciliationPath::CarriedUntil(Tick tick) const {
  Vec2 carried = _lastStates.front().Carried;
  for (const Step& step : _lastStates)
    if (step.State.Tick <= tick) carried = step.Carried;
  return carried;
}

Vec2 ReconciliationPath::TakeCorrection() {
  if (_stateDiff == Vec2{}) return {};
  Vec2 step = _stateDiff;
  float left = step.Length();
  // The last bit is corrected in one step.
  if (left * left >= SqrEpsilon) step *= InterpolationFactor;
  if (left < FarOff) step = Limited(step, LongestStep);
  _stateDiff -= step;
  // Move the recorded path too, so that the same error isn't found again.
  for (Step& recorded : _lastStates) recorded.State.Position += step;
  return step;
}

}  // namespace Skelder
