#include "screens/characters/CharacterRing.h"

#include <algorithm>
#include <cmath>

#include "engine/Tween.h"

namespace Skelder {

namespace {
constexpr float SlowEnough = 0.85f;  // in places per second; below this, the ring stops at a character
}  // namespace

// Returns at most half of the ring to either side, however often it has turned.
float CharacterRing::Wrap(float places) const {
  return places - _count * std::round(places / _count);
}

float CharacterRing::PlaceOf(size_t index) const {
  return Wrap(_middle - static_cast<float>(index));
}

size_t CharacterRing::IndexAt(float place) const {
  const float index = std::round(_middle - place);
  return static_cast<size_t>(index - _count * std::floor(index / _count));
}

void CharacterRing::Grab() {
  _isHeld = true;
  _dragged = _runsOnBy = 0;
  _pace.GetAverageAndClear();
  _move.reset();
}

void CharacterRing::Drag(float places) {
  _middle += places;
  _dragged += places;
}

// After a flick, the ring makes one turn at most. It moves a little beyond the character at which it stops,
// and then back.
void CharacterRing::Release() {
  constexpr float past = 0.25f;
  _isHeld = false;
  const float pace = _pace.GetAverageAndClear();
  const float way = std::clamp(pace * SecondsOfPace(), -_count, _count);
  const float stop = std::round(_middle + way);
  _target = IndexAt(_middle - stop);
  _runsOnBy = stop - _middle + (way == 0 ? 0 : std::copysign(past, way));
}

void CharacterRing::BeginMove(float to, float duration, bool isSnap) {
  _runsOnBy = 0;
  _move = Move{_middle, to, 0, duration, isSnap};
}

void CharacterRing::TurnTo(size_t index) {
  _target = index;
  BeginMove(_middle - PlaceOf(index), 0.4f, false);
}

void CharacterRing::Tap(float place) {
  const auto count = static_cast<size_t>(_count);
  const size_t selected = Selected();
  size_t next = IndexAt(place);
  if (next == (selected + 2) % count) next = (next + count - 1) % count;
  if (next == (selected + 2 * count - 2) % count) next = (next + 1) % count;
  TurnTo(next);
}

void CharacterRing::RunOn(float seconds) {
  const float left = _runsOnBy * std::pow(_drag, seconds * 60);
  _middle += _runsOnBy - left;
  _runsOnBy = left;
  if (std::abs(left) < SlowEnough * SecondsOfPace()) BeginMove(std::round(_middle), 0.15f, true);
}

void CharacterRing::Advance(float seconds) {
  if (seconds <= 0) return;
  if (_isHeld) {
    _pace.Add(std::exchange(_dragged, 0.f) / seconds);  // a finger that rests counts as no movement
  } else if (_runsOnBy != 0) {
    RunOn(seconds);
  } else if (_move) {
    _move->Seconds += seconds;
    const float share = std::min(1.f, _move->Seconds / _move->Duration);
    _middle =
        std::lerp(_move->From, _move->To, ApplyEase(_move->IsSnap ? Ease::InSine : Ease::OutBack, share));
    if (share >= 1) _move.reset();
  }
}

float GrowthAt(float place) {
  constexpr float still = 0.2f;  // this near to the middle, a character keeps its full size
  const float away = std::min(1.f, std::abs(place) * 2);
  if (away <= still) return 1;
  const float t = (away - still) / (1 - still);
  return t <= 0.5f ? 1 - 2 * t * t : 2 * (t - 1) * (t - 1);
}

}  // namespace Skelder
