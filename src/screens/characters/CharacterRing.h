#pragma once

#include <cstddef>
#include <optional>

#include "screens/lobby/CharSelectorDragQueue.h"

namespace Skelder {

// How the ring of characters turns under a finger. All distances are in places: one lies between two
// neighbours. The character of a higher index stands further left.
class CharacterRing {
public:
  CharacterRing(size_t count, size_t middle)
      : _count(static_cast<float>(count)), _middle(static_cast<float>(middle)), _target(middle) {}

  // To the right from the middle of the picture, at most half of the ring.
  float PlaceOf(size_t index) const;
  // In the middle, or nearest to it.
  size_t Selected() const { return IndexAt(0); }
  // Where the ring is going to stop; the selected one when it rests.
  size_t Target() const { return _target; }
  bool IsMovingByItself() const { return _move.has_value(); }

  void Grab();
  void Drag(float places);
  void Release();
  // Goes there the shorter way.
  void TurnTo(size_t index);
  // A tap at that place: the ring turns by one at most.
  void Tap(float place);

  void Advance(float seconds);

private:
  struct Move {
    float From, To, Seconds, Duration;
    bool IsSnap;
  };
  size_t IndexAt(float place) const;
  float Wrap(float places) const;
  void BeginMove(float to, float duration, bool isSnap);
  void RunOn(float seconds);

  float _count;
  float _middle;  // the index that stands in the middle; between two of them a fraction
  size_t _target;

  bool _isHeld = false;
  float _dragged = 0;              // since the last frame
  CharSelectorDragQueue _pace{3};  // places a second
  float _runsOnBy = 0;             // after a flick, until it stops
  std::optional<Move> _move;
};

// How large a character is, from 0 at its neighbours' size to 1 in the middle.
float GrowthAt(float place);

}  // namespace Skelder
