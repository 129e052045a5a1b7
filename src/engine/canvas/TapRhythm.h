#pragma once

#include <deque>

#include "engine/canvas/Canvas.h"

namespace Skelder {

// Finds the taps that were meant for something that isn't there any more. Players often tap twice, or as fast
// as they can. After a tap that has opened or closed a screen, or has met a TapGuard, the next taps at the
// same place press nothing until the player
//   - pauses, or
//   - has tapped on the new screen for a while, but no more than three times a second. By then, the player
//     means what is there now.
class TapRhythm {
public:
  struct Tap {
    SceneObject& On;
    Vec2 Inches;  // its place on the screen
    // The tap happened at some time during a frame. Frames can be long while a screen opens.
    double Earliest = 0, Latest = 0;
  };

  // Call this when a tap presses a control, because that can open or close a screen.
  void OnPressed(const Tap& tap);
  // Call this when the last tap has changed the screen on which it was. Further taps there wait for a pause,
  // too.
  void WaitForPause(double seconds);
  // Call this once for each tap. If it returns true, the tap must press nothing.
  bool Ignores(const Tap& tap);

private:
  void WaitForPause(const Tap& tap, double seconds);

  Ref<Canvas> _former;  // the screen for which further taps at this place may be meant
  Vec2 _inches;
  double _pause = 0;      // seconds; each ignored tap begins it anew
  double _pauseEnds = 0;  // until then, taps at this place press nothing on other screens
  Ref<Canvas> _present;   // the screen that has ignored the last taps
  double _firstIgnored = 0;
  std::deque<double> _ignored;  // the last ones
};

}  // namespace Skelder
