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
// If the two places of the player are this far apart after a correction, something between them undoes it,
// such as another player.
constexpr float HeldApartFrom = 0.3f;
constexpr int MostSnapshotsApart = 40;
// No correction leads through a wall. A push can put a wall between the two places too, but only until the
// client has carried it out as well.
constexpr int MostSnapshotsWalledOff = 10;
}  // namespace

void ReconciliationPath::Record(const PlayerState& state, bool isPushed, Vec2 carried) {
  _lastStates.push_back({state, carried, {}});
  if (!isPushed) return;
  _lastPush = state.Tick;
  _stateDiff = {};
}

bool ReconciliationPath::OnServerState(const PlayerState& server) {
  if (server.Tick <= _lastServerTick) return false;
  _lastServerTick = server.Tick;
  while (!_lastStates.empty() && _lastStates.front().State.Tick + ComparedTime < server.Tick)
    _lastStates.pop_front();
  if (_lastStates.empty()) return false;

  if (const Step* own = StepFor(server)) Compare(*own, server);
  if (_stateDiff.Length() <= PositionThresholdError && _snapshotsApart < MostSnapshotsApart &&
      _snapshotsWalledOff < MostSnapshotsWalledOff)
    return false;
  _stateDiff = {};
  _snapshotsApart = _snapshotsWalledOff = 0;
  _lastStates.clear();
  return true;
}

// Returns the client's own step after the same input, or null if there is none.
const ReconciliationPath::Step* ReconciliationPath::StepFor(const PlayerState& server) const {
  const PlayerState &oldest = _lastStates.front().State, &newest = _lastStates.back().State;
  // If the player has stood still for a while, the server has received all inputs. It may have refused the
  // last ones, so no state would have the same input.
  bool hasRested = oldest.HasSameInput(newest) && newest.Tick - oldest.Tick >= RestTime;
  for (auto step = _lastStates.rbegin(); step != _lastStates.rend(); ++step)
    if (step->State.Tick < server.Tick && (hasRested || step->State.HasSameInput(server))) return &*step;
  return nullptr;
}

void ReconciliationPath::Compare(const Step& own, const PlayerState& server) {
  const Vec2 place = own.State.Position + CarriedUntil(server.Tick - Ticks(1)) - own.Carried;
  const bool isWalledOff =
      Distance(place, server.Position) > HeldApartFrom && _isWallBetween(place, server.Position);
  _snapshotsWalledOff = isWalledOff ? _snapshotsWalledOff + 1 : 0;
  // The client learns of a push later than the server. Until the push has ended, their distance is no
  // error.
  if (own.State.Tick <= _lastPush) return;
  _stateDiff = server.Position - place - own.Corrected;
  _snapshotsApart = _stateDiff.Length() > HeldApartFrom ? _snapshotsApart + 1 : 0;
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
  for (Step& recorded : _lastStates) recorded.Corrected += step;
  return step;
}

}  // namespace Skelder
