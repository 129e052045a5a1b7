#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/Math.h"

// The player's device: the size of its screen, and the input from fingers and keys. All positions are pixels
// from the bottom left corner.
namespace Skelder {

struct ScreenArea {
  float X = 0, Y = 0, Width = 0, Height = 0;
};

enum class ScreenOrientation { LandscapeLeft, LandscapeRight };

struct ScreenInfo {
  int Width = 0, Height = 0;
  // The part of the screen that isn't covered by a notch or rounded corners.
  ScreenArea SafeArea;
  float DotsPerInch = 160;
  ScreenOrientation Orientation = ScreenOrientation::LandscapeLeft;
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

// The state of a finger in a frame. The mouse counts as a finger while its left button is pressed.
struct Touch {
  static constexpr int Mouse = 0;

  int Finger = Mouse;  // fingers have numbers from 1 on, which stay the same until they are lifted
  TouchPhase Phase = TouchPhase::Began;
  Vec2 Position;
  float Pressure = 1;
  float DeltaSeconds = 0;  // since the last report about this finger
};

// clang-format off
enum class Key {
  Unknown, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  D0, D1, D2, D3, D4, D5, D6, D7, D8, D9, Escape, Enter, Space, Tab, Backspace, Delete, Left, Right, Up, Down,
  Home, End, PageUp, PageDown, Shift, Control, Alt, Backquote,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Count
};
// clang-format on

// A slow frame can contain many keys. So each event says what was typed before it, and whether Control was
// held.
struct KeyEvent {
  Key Which = Key::Unknown;  // by its place: A is where a US keyboard has it
  bool Down = false;
  bool IsRepeat = false;
  Key Shortcut = Key::Unknown;            // if Control was held: the key that the player's keyboard has here
  size_t TextBefore = std::string::npos;  // how much of the frame's text was typed before
};

// All touches and keys since the last frame, in order.
struct WindowInput {
  std::vector<Touch> Touches;
  std::vector<KeyEvent> Keys;
  std::string Text;  // typed text as UTF-8; before StartTextInput, it only contains letters and digits
  Vec2 MousePosition;
  float Wheel = 0;  // in steps; positive away from the player
  bool Resized = false;
  bool Paused = false;   // the app went to the background
  bool Resumed = false;  // the app came back
  bool QuitAsked = false;

  std::vector<Key> HeldKeys;
  bool IsHeld(Key key) const { return std::find(HeldKeys.begin(), HeldKeys.end(), key) != HeldKeys.end(); }
};

class IWindow {
public:
  virtual ~IWindow() = default;
  virtual const ScreenInfo& Screen() const = 0;
  // Must be called once in each frame, before the input is read.
  virtual void PollInput() = 0;
  virtual const WindowInput& Input() const = 0;

  virtual void StartTextInput() = 0;
  virtual void StopTextInput() = 0;
  virtual std::string Clipboard() const = 0;
  virtual void SetClipboard(const std::string& text) = 0;
  // Returns the letter that the player's keyboard has at the place of this key: Q for A on a French one.
  // Returns the key itself if there is no letter from A to Z.
  virtual Key LetterAt(Key place) const = 0;
};

}  // namespace Skelder
