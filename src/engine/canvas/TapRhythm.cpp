#include "engine/canvas/TapRhythm.h"

#include <algorithm>
#include <utility>

#include "engine/canvas/TapGuard.h"

namespace Skelder {
namespace {
constexpr float InchesBetweenTaps = 0.25f;
constexpr double ShortPause = 0.3;
// Three taps a second take a little longer than this.
constexpr size_t SlowTaps = 3;
constexpr double SecondsOfSlowTaps = 0.9;
// Some players tap four more times on a button that has already done its work, twice a second.
constexpr double SecondsToNotice = 1.55;

bool IsGuarded(const TapRhythm::Tap& tap) {
  for (const SceneObject* object = &tap.On; object; object = object->Parent())
    if (const auto* guard = object->Get<TapGuard>(); guard && guard->Ignores(tap.Earliest)) return true;
  return false;
}
}  // namespace

void TapRhythm::OnPressed(const Tap& tap) {
  *this = {};
  _former = tap.On.GetInParents<Canvas>();
  WaitForPause(tap, _former->PauseAfterTap);
}

void TapRhythm::WaitForPause(double seconds) {
  _former = nullptr;
  _pauseEnds += seconds - std::exchange(_pause, seconds);
}

bool TapRhythm::Ignores(const Tap& tap) {
  auto* canvas = tap.On.GetInParents<Canvas>();
  const bool isRepeated = canvas != _former && Distance(tap.Inches, _inches) <= InchesBetweenTaps;
  const bool isPaused = tap.Earliest >= _pauseEnds;
  const bool isSlow = canvas == _present && tap.Earliest - _firstIgnored >= SecondsToNotice &&
                      tap.Earliest - _ignored.front() >= SecondsOfSlowTaps;
  if ((!isRepeated || isPaused || isSlow) && !IsGuarded(tap)) return false;
  if (canvas->TakesFastTaps) return true;
  if (!isRepeated || isPaused) *this = {};
  if (canvas != _present) {
    _present = canvas;
    _firstIgnored = tap.Earliest;
    _ignored.clear();
  }
  _ignored.push_back(tap.Earliest);
  if (_ignored.size() > SlowTaps) _ignored.pop_front();
  WaitForPause(tap, std::max(_pause, ShortPause));
  return true;
}

void TapRhythm::WaitForPause(const Tap& tap, double seconds) {
  _inches = tap.Inches;
  _pause = seconds;
  _pauseEnds = std::max(_pauseEnds, tap.Latest + seconds);
}

}  // namespace Skelder
