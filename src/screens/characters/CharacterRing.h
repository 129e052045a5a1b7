#pragma once

#include <cstddef>
#include <optional>

#include "screens/lobby/CharSelectorDragQueue.h"

namespace Skelder {

// Calculates how the ring of characters turns under a finger. Distances are in places, with 1 between two
// neighbours. Characters with a higher index are further to the left.
class CharacterRing {
public:
  // After a flick, the ring keeps `drag` of its speed in each sixtieth of a second.
  CharacterRing(size_t count, size_t middle, float drag = 0.9f)
      : _count(static_cast<float>(count)),
        _drag(drag),
        _middle(static_cast<float>(middle)),
        _target(middle) {}

  // Returns the distance to the right of the picture's middle. It is at most half of the ring.
  float PlaceOf(size_t index) const;
  // The character that is nearest to the middle.
  size_t Selected() const { return IndexAt(0); }
  // The character at which the ring will stop.
  size_t Target() const { return _target; }
  bool IsMovingByItself() const { return _move.has_value(); }

  void Grab();
  void Drag(float places);
  void Release();
  // Turns to this character in the shorter direction.
  void TurnTo(size_t index);
  // A tap at this place turns the ring by one place at most.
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

  // How long a flick would need for its whole way with its first speed.
  float SecondsOfPace() const { return 1 / 60.f / (1 - _drag); }

  float _count, _drag;
  float _middle;  // the index in the middle; it has a fraction between two characters
  size_t _target;

  bool _isHeld = false;
  float _dragged = 0;              // since the last frame
  CharSelectorDragQueue _pace{3};  // places per second
  float _runsOnBy = 0;             // how far the ring still turns after a flick
  std::optional<Move> _move;
};

// Returns the size of a character: 0 is the size of its neighbours, and 1 the size in the middle.
float GrowthAt(float place);

}  // namespace Skelder
