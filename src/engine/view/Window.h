#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/Math.h"

// The player's device: a screen with its size, and the fingers and keys on it. All positions are pixels
// from the bottom left corner.
namespace Skelder {

struct ScreenArea {
  float X = 0, Y = 0, Width = 0, Height = 0;
};

enum class ScreenOrientation { LandscapeLeft, LandscapeRight };

struct ScreenInfo {
  int Width = 0, Height = 0;
  // The part of the screen that no notch or rounded corner covers.
  ScreenArea SafeArea;
  float DotsPerInch = 160;
  ScreenOrientation Orientation = ScreenOrientation::LandscapeLeft;
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

// One finger in one frame. The mouse is a finger while its left button is held.
struct Touch {
  static constexpr int Mouse = 0;

  int Finger = Mouse;  // 1 and up for fingers on the glass, each its own until it is lifted
  TouchPhase Phase = TouchPhase::Began;
  Vec2 Position;
  float Pressure = 1;
  float DeltaSeconds = 0;  // since this finger's previous report
};

// clang-format off
enum class Key {
  Unknown, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  D0, D1, D2, D3, D4, D5, D6, D7, D8, D9, Escape, Enter, Space, Tab, Backspace, Delete, Left, Right, Up, Down,
  Home, End, PageUp, PageDown, Shift, Control, Alt, Backquote,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Count
};
// clang-format on

struct KeyEvent {
  Key Which = Key::Unknown;
  bool Down = false;
  bool IsRepeat = false;
};

// All touches and keys since the last frame, in order.
struct WindowInput {
  std::vector<Touch> Touches;
  std::vector<KeyEvent> Keys;
  std::string Text;  // typed, as UTF-8; before StartTextInput only plain letters and digits
  Vec2 MousePosition;
  float Wheel = 0;  // notches, positive away from the player
  bool Resized = false;
  bool Paused = false;   // the app left the foreground
  bool Resumed = false;  // and came back
  bool QuitAsked = false;

  std::vector<Key> HeldKeys;
  bool IsHeld(Key key) const { return std::find(HeldKeys.begin(), HeldKeys.end(), key) != HeldKeys.end(); }
};

class IWindow {
public:
  virtual ~IWindow() = default;
  virtual const ScreenInfo& Screen() const = 0;
  // Once a frame, before anything reads Input.
  virtual void PollInput() = 0;
  virtual const WindowInput& Input() const = 0;

  virtual void StartTextInput() = 0;
  virtual void StopTextInput() = 0;
  virtual std::string Clipboard() const = 0;
  virtual void SetClipboard(const std::string& text) = 0;
};

}  // namespace Skelder
