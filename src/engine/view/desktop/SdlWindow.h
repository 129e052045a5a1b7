#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "engine/view/View.h"

struct SDL_Window;
union SDL_Event;

namespace Skelder {

// A window on the desktop, which stands for a phone's screen.
class SdlWindow final : public IWindow {
public:
  explicit SdlWindow(const ViewSetup& setup);
  ~SdlWindow() override;

  const ScreenInfo& Screen() const override { return _screen; }
  void PollInput() override;
  const WindowInput& Input() const override { return _input; }
  Key LetterAt(Key place) const override;
  void StartTextInput() override;
  void StopTextInput() override;
  std::string Clipboard() const override;
  void SetClipboard(const std::string& text) override;

  // The window system's handle, for the renderer.
  size_t NativeHandle() const;
  std::function<void()> Resized;

private:
  void Measure();
  void Take(const SDL_Event& event);
  void Report(int finger, TouchPhase phase, Vec2 position, float pressure);
  void Cancel(int finger);
  Vec2 FromTop(float x, float y) const { return {x, static_cast<float>(_screen.Height) - y}; }

  struct HeldFinger {
    int64_t Device;
    Touch Last;
    double Seconds;
    bool Reported;
  };

  ViewSetup _setup;
  SDL_Window* _window = nullptr;
  ScreenInfo _screen;
  WindowInput _input;
  bool _isMinimized = false;
  // Keys with which the player was still playing when a text field opened. They write nothing until they are
  // pressed again.
  std::vector<Key> _heldBeforeText;
  bool _isTextIgnored = false;
  std::unordered_map<int, HeldFinger> _fingers;
};

}  // namespace Skelder
